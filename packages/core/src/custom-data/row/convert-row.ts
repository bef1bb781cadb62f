import { documentPathOf } from '../../document/page-address';
import type { SidebarPageRow } from '../../document/tree/page-rows';
import { call, type AnswerOf } from '../../http/endpoint';
import { findNew, lookSince } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { isSameText } from '../../text/same-text';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import { rowEndpoints } from './row-endpoints';

/** The document that was made from a row. */
export type ConvertedRow = AnswerOf<typeof rowEndpoints.convert>;

export interface RowConversion {
  /** Null for the top level. */
  parentId: string | null;
  deleteRow: boolean;
  title: string;
  /** Returns the pages that the person can see now. Null if they have not been read yet. */
  pages(): readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'title' | 'slug'>[] | null;
}

/** Makes a document from a row. */
export function convertRow(
  http: HttpClient,
  id: string,
  { parentId, deleteRow, title, pages }: RowConversion,
  view: ViewRef | null,
): Promise<ConvertedRow> {
  const look = lookSince(
    async () => pages()?.map((page) => page.id) ?? null,
    async (before): Promise<ConvertedRow | null> => {
      // The pages had not been read before the request, so nobody can tell which of them is new.
      if (!before) return null;
      const now = pages();
      if (!now) throw new Error('The pages have not been read.');
      const isSent = (page: (typeof now)[number]) =>
        page.parent_id === parentId && isSameText(page.title, title);
      const page = findNew(rowEndpoints.convert, now, before, isSent);
      return page && { id: page.id, parent_id: parentId, link: documentPathOf(page) };
    },
  );
  return throughView(view, (keys) =>
    call(http, rowEndpoints.convert, {
      params: { id },
      body: { parent_id: parentId, delete_row: deleteRow, ...keys },
      look,
    }),
  );
}
