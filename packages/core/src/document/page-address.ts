export const DOCUMENT_PATH = '/document';

export const PAGE_NOT_FOUND = '找不到這個頁面，或你沒有權限打開它。';

interface AddressedPage {
  id: string;
  slug?: string | null;
}

/** The page that the site has found for the address with which the program was started. */
export interface ServerPage {
  id: string;
  path: string;
}

export type DocumentAddress = { kind: 'page' } | { kind: 'redirect'; to: string } | { kind: 'none' };

/** Anything after the page's part of the path, even a slash, is removed by a redirect. */
export function readDocumentAddress(path: string): DocumentAddress {
  if (path !== DOCUMENT_PATH && !path.startsWith(`${DOCUMENT_PATH}/`)) return { kind: 'none' };
  const to = `/${path.split('/').filter(Boolean).slice(0, 2).join('/')}`;
  return to === path ? { kind: 'page' } : { kind: 'redirect', to };
}

/**
 * The router expects decoded paths, so only the characters that would change the structure of the address are encoded.
 */
export const documentPathOf = ({ id, slug }: AddressedPage) =>
  `${DOCUMENT_PATH}/${(slug || id).replace(/[%/\\?#]/g, encodeURIComponent)}`;

export const pathOfPage = (pages: readonly AddressedPage[], id: string | null) =>
  id === null ? DOCUMENT_PATH : documentPathOf(pages.find((page) => page.id === id) ?? { id });

/** Whether the path is that of the document app or of one page. */
export const isDocumentAddress = (path: string) => ADDRESS.test(path);

/** The decoded Custom Link or id in the address of a page. */
export const pagePartOf = (path: string) => internalPagePart(path) ?? ADDRESS.exec(path)?.[1] ?? null;

/** The Custom Link or id in a link to a page. Null for any other link, and if it cannot be decoded. */
export function internalPagePart(href: string): string | null {
  const part = ADDRESS.exec(href)?.[1];
  try {
    return part === undefined ? null : decodeURIComponent(part);
  } catch {
    return null;
  }
}

/** An id has priority over an equal Custom Link, so that nobody can take over the address of another page. */
export function idNamedBy(pages: readonly AddressedPage[], part: string | null): string | null {
  if (part === null) return null;
  return (pages.find(({ id }) => id === part) ?? pages.find(({ slug }) => slug === part))?.id ?? null;
}

export const isSameDocumentAddress = (first: string, second: string) =>
  isDocumentAddress(first) && isDocumentAddress(second) && pagePartOf(first) === pagePartOf(second);

export const serverPageIdFor = (serverPage: ServerPage | null, path: string) =>
  serverPage && isSameDocumentAddress(serverPage.path, path) ? serverPage.id : null;

const ADDRESS = /^\/document(?:\/([^/?#]+))?(?:[?#].*)?$/;
