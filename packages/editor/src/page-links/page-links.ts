import { createListeners } from '@velmora/core/async/listeners';

export interface PageLinkInfo {
  title: string;
  /** The custom last part of the page's address. */
  slug?: string | null;
}

/**
 * Provides the data for page links. A link only stores its page's id, and gets the page's name from here each time it
 * is drawn.
 */
export interface PageLinks {
  resolve(pageId: string): PageLinkInfo | null;
  onRefresh(redraw: () => void): () => void;
}

export interface PageLinkOptions {
  /** Whether the body is shown to a guest on a Share Page. */
  share: boolean;
  sharedPageAddress(path: string): string;
  links: PageLinks;
}

export const NO_PAGE_LINKS: PageLinks = { resolve: () => null, onRefresh: () => () => {} };

export const PRIVATE_PAGE_LABEL = '私人頁面';

export function createPageLinks(resolve: PageLinks['resolve']): PageLinks & { refresh(): void } {
  const drawings = createListeners();
  return { resolve, onRefresh: drawings.on, refresh: drawings.tell };
}

/** On a Share Page, the site only sends the pages that the guest may read. All others count as private. */
export function pageLinkTarget({ share, sharedPageAddress, links }: PageLinkOptions, pageId: string) {
  const info = links.resolve(pageId);
  return {
    isPrivate: share && info === null,
    label: pageLinkLabel(info),
    href: share ? sharedPageAddress(sharedPageLinkHref(pageId)) : pageLinkHref(info, pageId),
  };
}

export const pageLinkLabel = (info: PageLinkInfo | null) => (info?.title.trim() ? info.title : 'Untitled');

export const pageLinkHref = (info: PageLinkInfo | null, pageId: string) =>
  `/document/${encodeURIComponent(info?.slug || pageId)}`;

const sharedPageLinkHref = (pageId: string) => `/document-share/${encodeURIComponent(pageId)}`;
