export { chromiumOnPath as chromiumPath } from './install.mjs';
