import { documentPathOf } from '../../document/page-address';
import { movePage } from '../../document/page-requests';
import type { SidebarPageRow } from '../../document/tree/page-rows';
import { call, type AnswerOf } from '../../http/endpoint';
import { findNew, lookSince, makeOnce, type MakeTries } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { throughView } from '../../table-view/through-view';
import type { ViewKeys, ViewRef } from '../../table-view/view-ref';
import { rowEndpoints } from './row-endpoints';
import { trashRow } from './row-requests';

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

/**
 * Returns a function that makes a document from a row. If only the response to a call was lost, the next call goes on with
 * the document that the first one has made.
 */
export function createRowConverter(http: HttpClient) {
  let tries: MakeTries<ConvertedRow> = {};
  /** Those of the newest call, in which the document of an earlier one may have synced. */
  let pages: RowConversion['pages'];

  return async (id: string, conversion: RowConversion, view: ViewRef | null): Promise<ConvertedRow> => {
    const { parentId, deleteRow, title } = conversion;
    pages = conversion.pages;
    const look = lookSince(
      async () => pages()?.map((page) => page.id) ?? null,
      async (before): Promise<ConvertedRow | null> => {
        // The pages had not been read before the request, so nobody can tell which of them is new.
        if (!before) return null;
        const now = pages();
        if (!now) throw new Error('The pages have not been read.');
        const isSent = (page: (typeof now)[number]) => page.parent_id === parentId && page.title === title;
        const page = findNew(rowEndpoints.convert, now, before, isSent);
        return page && { id: page.id, parent_id: parentId, link: documentPathOf(page) };
      },
    );
    const convert = (keys: ViewKeys) =>
      call(http, rowEndpoints.convert, {
        params: { id },
        body: { parent_id: parentId, delete_row: deleteRow, ...keys },
        look,
      });
    const converted = await makeOnce(
      tries,
      () => throughView(view, convert),
      async (made) => {
        if (made.parent_id !== parentId) await movePage(http, made.id, parentId, 0);
        if (deleteRow) await trashRow(http, id);
        return { ...made, parent_id: parentId };
      },
    );
    tries = {};
    return converted;
  };
}
