import { isWebAddress } from '@velmora/core/text/is-web-address';

/** In "localhost:3000/a", what stands before the colon is a host and not a scheme. */
const SCHEME = /^[a-z][a-z\d+.-]*:(?!\d+(?:[/?#]|$))/i;

/**
 * The site parses the typed text too, to ask the person about the website. Its parser may find another website than the
 * browser in `https://evil.test\@shop.test`, and none in `https:evil.test`. So the text must have a form that all
 * parsers read alike.
 */
const CLEAR_WEBSITE = /^https?:\/\/(?:[^/?#\\@\s\p{Cc}]*@)?([\p{L}\p{M}\p{N}_.:[\]-]+)(?:[/?#]|$)/iu;
/**
 * Some parsers end the host name at any other character, as in `https://shop.test!.evil.test`. The browser reads some
 * of these characters as a dot or drops them, so `CLEAR_WEBSITE` already refuses them in the typed text.
 */
const CLEAR_NAME = /^[\w.:[\]-]+$/;
/** An IPv4 address. The browser also accepts it in other forms, such as `0x7f.1` for 127.0.0.1. */
const FOUR_NUMBERS = /^[\d.]+$/;

/**
 * The web address that a typed text means, in its normal form. Null for anything but `http` and `https`, and if it is not
 * clear which website is meant.
 */
export function addressOf(typed: string): string | null {
  const text = typed.trim();
  const address = SCHEME.test(text) ? text : `https://${text}`;
  const name = CLEAR_WEBSITE.exec(address)?.[1];
  if (name === undefined || !isWebAddress(address)) return null;
  const { host, hostname, href } = new URL(address);
  if (FOUR_NUMBERS.test(hostname) && !name.startsWith(hostname)) return null;
  return CLEAR_NAME.test(host) ? href : null;
}
