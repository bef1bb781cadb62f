import { ownRows, type SyncStream } from '../../kit/sync-stream';
import { mayOpenPage, pagesOf } from './page-reach-of';

export const documentStreams: Record<string, SyncStream> = {
  page_tree_owned: { rows: ownRows('document_pages', 'owner_id') },
  page_tree_shared: {
    rows: ({ tables }, personId) => ({
      document_pages: pagesOf(tables, personId).filter((page) => page.owner_id !== personId),
    }),
  },
  page_favorites: { rows: ownRows('document_page_favorites', 'user_id') },
  page_body_updates: {
    rows: ({ tables }, personId, { page_id }) => ({
      shareable_updates: mayOpenPage(tables, personId, page_id)
        ? tables.shareable_updates.where({ shareable_id: String(page_id) })
        : [],
    }),
  },
  page_body_copy: {
    rows: ({ tables }, personId, { page_id }) => ({
      page_cached_copies: mayOpenPage(tables, personId, page_id)
        ? tables.page_cached_copies.where({ id: String(page_id) })
        : [],
    }),
  },
};
