import { version } from '../../package.json';

/**
 * The Client Build, which is the last number of the program's version. The pages send it with their requests, and
 * the site refuses builds that are too old. So it must always grow: 0.1.25 is followed by 0.1.26 or 0.2.26.
 */
export const BUILD_NUMBER = Number(version.split('.')[2]);
