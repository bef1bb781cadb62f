import { START_PATH } from '../shared/start-path';

/** The origin of every page of the program. */
export const APP_ORIGIN = 'app://velmora';

/** The address at which a Program Window opens if it is not opened for a link. */
export const START_ADDRESS = `${APP_ORIGIN}${START_PATH}`;

/**
 * Whether an address has the program's own origin. Compares protocol and host, because `URL.origin` is "null" for
 * every address of such a scheme, and for `data:` addresses too.
 */
export function isOwnAddress(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null;
  return url?.protocol === 'app:' && url.host === 'velmora';
}
