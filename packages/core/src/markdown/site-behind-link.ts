import { isWebAddress } from '../text/is-web-address';
import { LOOKALIKES, toVisibleText } from '../text/visible-text';
import { bareAddressesIn, hrefOf, openableAddress, siteNamesIn } from './bare-address';
import { withEntitiesRead } from './character-references';

/**
 * What every link from outside shows after its words: the real address, if its website or its words could be taken for
 * another website's. Usually empty.
 */
export function siteBehindLink(href: string, words: readonly string[]): string {
  const address = openableAddress(href) ?? '';
  if (hasLookalikes(address)) return `（${new URL(address).href}）`;
  return words.some((shown) => namesOtherSite(shown, address)) ? `（${toVisibleText(address)}）` : '';
}

/** Whether a website's name can pass for another one. The browser writes such a name as `xn--…`. */
const hasLookalikes = (address: string) =>
  isWebAddress(address) && LOOKALIKES.test(address) && new URL(address).hostname.includes('xn--');

const siteOf = (address: string) => new URL(address).hostname.replace(/^www\./, '');

const ESCAPES = /\\(?=[!-/:-@[-`{-~])/g;
/** Between a name and a port, a colon would look like that of a scheme. */
const PORT = /(?<=[a-z\d]):\d+/gi;
const UNREAD_SIGN = /&[a-z][a-z\d]*;/i;

/** Whether the words of a link contain the address of another website than the one that it opens, or may contain it. */
function namesOtherSite(words: string, address: string): boolean {
  if (!isWebAddress(address)) return false;
  // As the person reads it: a backslash before a sign is not shown, and full-width letters look like the usual ones.
  const text = withEntitiesRead(words).replace(ESCAPES, '').normalize('NFKC').replace(PORT, '');
  // The browser knows the names of many more signs, such as `&period;`.
  if (UNREAD_SIGN.test(text)) return true;
  const found = bareAddressesIn(text).map((each) => hrefOf(each.address));
  const plain = text.replace(/[*~`]/g, '');
  const named =
    found.length > 0 ? found : [openableAddress(plain.replace(/[_\s]/g, '')) ?? '', ...siteNamesIn(plain)];
  const site = siteOf(address);
  return named.some((each) => isWebAddress(each) && !`.${site}`.endsWith(`.${siteOf(each)}`));
}
