import { CJK_PUNCTUATION_RANGES } from './cjk-punctuation';
import { safeLinkAddress } from './safe-link-address';

const CHINESE_LETTERS = String.raw`\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}\p{sc=Bopo}`;
/** For use in a character class. */
export const CHINESE = String.raw`${CHINESE_LETTERS}${CJK_PUNCTUATION_RANGES}\uFF00-\uFFEF`;
const HOST_LETTERS = String.raw`[\p{L}\p{M}\p{N}_\-]`;

/**
 * Common endings of host names. They are needed to find the end of a host that is directly followed by Chinese text.
 */
const LATIN_ENDINGS =
  'com|net|org|edu|gov|info|biz|app|dev|shop|store|site|io|ai|me|tv|cc|co|tw|cn|hk|jp|kr|sg|us|uk|eu|de|fr';
const CHINESE_ENDINGS =
  '台灣|台湾|中國|中国|香港|澳門|新加坡|公司|网络|网站|网址|商城|集团|在线|中文网|みんな|한국';

const START = /https?:\/\/|(?<![\w.@/-])www\./gi;
const SCHEME = /^(?:https?:\/\/|(?=www\.))/i;
const LATIN_HOST = new RegExp(
  String.raw`^[${HOST_LETTERS}--[${CHINESE}]]+(?:\.[${HOST_LETTERS}--[${CHINESE}]]+)*`,
  'v',
);
/** Any two letters count as the ending of a country, such as `.tw`. */
const WITH_LATIN_ENDING = new RegExp(String.raw`\.(?:[a-z]{2}|${LATIN_ENDINGS})$`, 'i');
const CHINESE_HOST = new RegExp(
  String.raw`^(?:${HOST_LETTERS}+\.)+(?:${CHINESE_ENDINGS}|(?:${LATIN_ENDINGS})(?![\w\-]))`,
  'iv',
);
/** Chinese words only belong to the address if they begin a part of its path or a value of its query. */
const CHINESE_PART = String.raw`(?<=[\/=#+_\-]\(?)[${CHINESE_LETTERS}][^\s<>"\`${CJK_PUNCTUATION_RANGES}]*`;
const PATH = new RegExp(String.raw`^(?::\d+)?(?:[\/?#](?:[^\s<>"\`${CHINESE}]|${CHINESE_PART})*)?`, 'v');
const CHINESE_PATH = new RegExp(String.raw`^(?::\d+)?(?:[\/?#][^\s<>"\`${CJK_PUNCTUATION_RANGES}]*)?`, 'v');
const USER_NAME = new RegExp(String.raw`^[^\s\/${CHINESE}]*@`, 'v');
const END_OF_SENTENCE = /[?!.,:;*_~'|([{]+$/;

/** Longer addresses do not work in every browser. */
const LONGEST = 2048;

/**
 * The web address at the beginning of a text. Null if there is none. Chinese text often follows an address without a
 * space, so the address ends at the first Chinese character, unless that begins a part of the path, as in
 * https://a.example/報價, or the host is Chinese itself, as in https://例子.台灣.
 */
export function bareAddressAt(text: string): string | null {
  const scheme = SCHEME.exec(text)?.[0];
  if (scheme === undefined) return null;
  const rest = text.slice(scheme.length, LONGEST);
  const latin = LATIN_HOST.exec(rest)?.[0] ?? '';
  const chinese = WITH_LATIN_ENDING.test(latin) ? '' : (CHINESE_HOST.exec(rest)?.[0] ?? '');
  const isChinese = chinese.length > latin.length;
  const host = isChinese ? chinese : latin;
  const behind = rest.slice(host.length);
  // With a user name before the host, the link could be mistaken for one to another website.
  if (host === '' || (scheme === '' && host.split('.').length < 3) || USER_NAME.test(behind)) return null;
  const [path] = (isChinese ? CHINESE_PATH : PATH).exec(behind)!;
  return scheme + host + path.slice(0, endOfPath(path)).replace(END_OF_SENTENCE, '');
}

const HOST_AND_PATH = new RegExp(String.raw`^[\w\-]+(?:\.[\w\-]+)*\.(?:${LATIN_ENDINGS})(?=[:\/?#]|$)`, 'i');

/**
 * Programs and files are named like websites too: ASP.NET, Socket.io, main.cc. So only the endings that they don't have
 * count here. In a path, any name may be that of a file.
 */
const SITE_NAME =
  /(?<![\w.@-]|[^/]\/)[\w-]+(?:\.[\w-]+)*\.(?:com|gov|edu|tw|(?:com|net|org|gov|edu|co)\.[a-z]{2})(?![\w-]|\.\w)/gi;

/** The addresses of the websites that a text names without `https://`, as in 「bank.com」. */
export const siteNamesIn = (text: string): string[] =>
  Array.from(text.matchAll(SITE_NAME), ([name]) => `https://${name}`);

/**
 * The address that a click on a link opens. Null if it cannot be opened, such as ftp://a.example or the name of a file.
 */
export function openableAddress(href: string): string | null {
  const address = safeLinkAddress(href);
  if (/^[a-z]+:|^\/(?!\/)/i.test(address)) return address;
  if (address.startsWith('//')) return `https:${address}`;
  return HOST_AND_PATH.test(address) ? `https://${address}` : null;
}

export interface BareAddress {
  address: string;
  index: number;
}

export function bareAddressesIn(text: string): BareAddress[] {
  const found: BareAddress[] = [];
  let end = 0;
  for (const { index } of text.matchAll(START)) {
    const address = index < end ? null : bareAddressAt(text.slice(index, index + LONGEST));
    if (address === null) continue;
    found.push({ address, index });
    end = index + address.length;
  }
  return found;
}

const END = new RegExp(String.raw`^[\s${CHINESE}]`, 'v');

/**
 * Whether a typed address is complete, now that it is followed by `behind`. A letter or a dot could still be part of
 * it.
 */
export const endsAddress = (address: string, behind: string): boolean =>
  END.test(behind) && bareAddressAt(address + behind) === address;

const ANY_CHINESE = new RegExp(`[${CHINESE}]`, 'gv');

/**
 * For parsers that treat everything up to the next space as part of an address. Replaces the Chinese characters around
 * addresses by spaces, so that the text keeps its length.
 */
export function withBlanksAroundAddresses(text: string): string {
  const blank = (words: string) => words.replace(ANY_CHINESE, ' ');
  let copy = '';
  for (const { address, index } of bareAddressesIn(text))
    copy += blank(text.slice(copy.length, index)) + address;
  return copy + blank(text.slice(copy.length));
}

export const hrefOf = (address: string): string => address.replace(/^www\./i, 'http://$&');

/** A closing bracket without an opening one in the path belongs to the surrounding text. */
function endOfPath(path: string): number {
  const open: string[] = [];
  for (const [at, sign] of Array.from(path).entries()) {
    const closing = { '(': ')', '[': ']', '{': '}' }[sign];
    if (closing) open.push(closing);
    else if (')]}'.includes(sign) && open.pop() !== sign) return at;
  }
  return path.length;
}
