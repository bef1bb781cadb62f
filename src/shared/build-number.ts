import { version } from '../../package.json';

/**
 * The Client Build, which is the last number of the program's version. Every request names it to the site, which turns
 * away builds that are too old. So it only ever grows: 0.1.25 is followed by 0.1.26 or 0.2.26.
 */
export const BUILD_NUMBER = Number(version.split('.')[2]);
