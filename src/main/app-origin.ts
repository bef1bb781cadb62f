import { START_PATH } from '../shared/start-path';

/** The origin of every page of the program. */
export const APP_ORIGIN = 'app://velmora';

/** What every Program Window opens. */
export const START_ADDRESS = `${APP_ORIGIN}${START_PATH}`;

/**
 * Whether an address lies in the program's own origin. Compared by its parts: the runtime gives the origin "null"
 * to every address of such a scheme, and to a `data:` address as well.
 */
export function isOwnAddress(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null;
  return url?.protocol === 'app:' && url.host === 'velmora';
}
