/*
 * Chooses the rows that each document stream sends to a person. Page rows are split by owner, so
 * no page arrives through both tree streams. The two body streams are asked for one page and send
 * nothing if the person may not read it.
 */
import { ownRows, type SyncStreams } from '../../kit/sync-stream';
import { isProjectDeleted } from '../../shared/projects';
import { readablePagesOf } from './openable-pages';
import { mayReadPage } from './page-rights';

export const documentStreams: SyncStreams = {
  page_tree_owned: {
    // Archived and deleted pages are included; only those of a deleted project drop out.
    rows: ({ tables }, personId) => ({
      document_pages: tables.document_pages
        .where({ owner_id: personId })
        .filter(({ project_id }) => !isProjectDeleted(tables, project_id)),
    }),
  },
  page_tree_shared: {
    rows: (site, personId) => ({
      document_pages: readablePagesOf(site, personId).filter((page) => page.owner_id !== personId),
    }),
  },
  page_favorites: { rows: ownRows('document_page_favorites', 'user_id') },
  page_body_updates: {
    rows: (site, personId, { page_id }) => ({
      shareable_updates: mayReadPage(site, personId, page_id)
        ? site.tables.shareable_updates.where({ shareable_id: String(page_id) })
        : [],
    }),
  },
  page_body_copy: {
    rows: (site, personId, { page_id }) => ({
      page_cached_copies: mayReadPage(site, personId, page_id)
        ? site.tables.page_cached_copies.where({ id: String(page_id) })
        : [],
    }),
  },
};
