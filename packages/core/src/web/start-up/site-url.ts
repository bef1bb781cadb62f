import { isWebAddress } from '../../text/is-web-address';

/** The origin of the address at which people open the site. Null if it is not a web address. */
export function readSiteUrl(value: unknown): string | null {
  return typeof value === 'string' && isWebAddress(value) ? new URL(value).origin : null;
}
