import { isWebAddress } from '@velmora/core/text/is-web-address';

/** In "localhost:3000/a", what stands before the colon is a host and not a scheme. */
const SCHEME = /^[a-z][a-z\d+.-]*:(?!\d+(?:[/?#]|$))/i;

/** The web address that a typed text means, in its normal form. Null for anything but `http` and `https`. */
export function addressOf(typed: string): string | null {
  const text = typed.trim();
  const address = SCHEME.test(text) ? text : `https://${text}`;
  return isWebAddress(address) ? new URL(address).href : null;
}
