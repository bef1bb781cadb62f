export const DOCUMENT_PATH = '/document';

interface AddressedPage {
  id: string;
  slug?: string | null;
}

/** The page that the site resolved for the address at which the program started. */
export interface ServerPage {
  id: string;
  path: string;
}

/** Apps pass paths decoded, so only the characters that would change the address's shape are encoded. */
export const documentPathOf = ({ id, slug }: AddressedPage) =>
  `${DOCUMENT_PATH}/${(slug || id).replace(/[%/\\?#]/g, encodeURIComponent)}`;

export const pathOfPage = (pages: readonly AddressedPage[], id: string | null) =>
  id === null ? DOCUMENT_PATH : documentPathOf(pages.find((page) => page.id === id) ?? { id });

/** Whether the path is the app's own or that of one page. */
export const isDocumentAddress = (path: string) => ADDRESS.test(path);

/** The decoded Custom Link or id that a page's address holds. */
export function pagePartOf(path: string): string | null {
  const part = ADDRESS.exec(path)?.[1];
  if (part === undefined) return null;
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

/** An id wins over a Custom Link of the same text, so that nobody can take over another page's address. */
export function idNamedBy(pages: readonly AddressedPage[], part: string | null): string | null {
  if (part === null) return null;
  return (pages.find(({ id }) => id === part) ?? pages.find(({ slug }) => slug === part))?.id ?? null;
}

export const isSameDocumentAddress = (first: string, second: string) =>
  isDocumentAddress(first) && isDocumentAddress(second) && pagePartOf(first) === pagePartOf(second);

export const serverPageIdFor = (serverPage: ServerPage | null, path: string) =>
  serverPage && isSameDocumentAddress(serverPage.path, path) ? serverPage.id : null;

const ADDRESS = /^\/document(?:\/([^/?#]+))?(?:[?#].*)?$/;
