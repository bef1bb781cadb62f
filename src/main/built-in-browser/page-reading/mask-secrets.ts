import { nullIfRefused } from '../chrome/cdp-connection';
import { MOST_SECRETS, secretsOf } from '../tab-page/secret-fields';
import type { PageDriver } from '../tab-page/page-driver';
import { framesOf, reachableFrames } from '../tab-page/page-frames';

export const SECRET_VALUE = '••••';

export type Mask = (text: string) => string;

/** A page can have megabytes of text that is like its long secrets, and comparing all of it would take minutes. */
const MOST_COMPARED = 1_000_000_000;

export function maskOf(values: Iterable<string>): Mask {
  const distinct = new Set(Array.from(values, (value) => value.trim().replace(/\s+/g, ' ')).filter(Boolean));
  // Longest first, because a security code may be a part of the card's number.
  const secrets = [...distinct].toSorted((a, b) => b.length - a.length);
  const characters = secrets.join('').length;
  const shown = secrets.map(shownAs);
  let compared = 0;
  return (text) => {
    compared += text.length * characters;
    return shown.length > MOST_SECRETS || compared > MOST_COMPARED
      ? text && SECRET_VALUE
      : shown.reduce<string>((masked, secret) => masked.replaceAll(secret, SECRET_VALUE), text);
  };
}

/**
 * Returns what to search for on the page. Many pages draw a card with the typed number, whose digits are in other
 * groups than in the field. An address has spaces as "%20", and an input method may type full-width digits. Nothing
 * between two digits can also be read as a digit, because a page could otherwise keep the search going for minutes.
 */
function shownAs(secret: string): string | RegExp {
  const digits = secret.normalize('NFKC').replace(/[ -]/g, '');
  if (!/^\d{12,19}$/.test(digits)) return secret;
  const eachWidth = Array.from(digits, (digit) => `[${digit}${String.fromCharCode(0xff10 + Number(digit))}]`);
  return new RegExp(eachWidth.join(String.raw`(?:%20|[^%\d０-９]){0,3}`), 'g');
}

/**
 * Masks the values in any text of the page. Short ones, such as the year in which a card expires, are left out
 * because they also appear in other texts.
 */
export const maskAnywhere = (values: readonly string[]) =>
  maskOf(values.filter((value) => value.length >= (/^\d+$/.test(value) ? 6 : 4)));

/**
 * Returns a function that hides the values of the secret fields of the tab's documents, wherever the page repeats
 * them.
 */
export async function pageMask(driver: PageDriver): Promise<Mask> {
  const reachable = await reachableFrames(driver, await framesOf(driver));
  const secrets = await Promise.all(
    Array.from(reachable.keys(), (frameId) => secretsOf(driver, frameId).catch(nullIfRefused)),
  );
  return maskAnywhere(secrets.flatMap((frame) => (frame ? [...frame.values, ...frame.websiteValues] : [])));
}
