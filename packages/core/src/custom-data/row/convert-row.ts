import { documentPathOf } from '../../document/page-address';
import { movePage } from '../../document/page-requests';
import type { SidebarPageRow } from '../../document/tree/page-rows';
import { call, type AnswerOf } from '../../http/endpoint';
import { findNew } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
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
  /** The ids of the pages from before the first call. */
  let known: string[] | null = null;
  let sent: Pick<RowConversion, 'parentId' | 'title'>[] = [];

  return async (id: string, conversion: RowConversion, view: ViewRef | null): Promise<ConvertedRow> => {
    const { parentId, deleteRow, title, pages } = conversion;
    const find = () => {
      const now = pages();
      if (!now || !known) throw new Error('The pages have not been read.');
      return findNew(rowEndpoints.convert, now, known, (page) =>
        sent.some((each) => each.parentId === page.parent_id && each.title === page.title),
      );
    };
    const answerOf = (page: NonNullable<ReturnType<typeof find>>) => ({
      id: page.id,
      parent_id: parentId,
      link: documentPathOf(page),
    });
    const finish = (converted: ConvertedRow) => {
      [known, sent] = [null, []];
      return converted;
    };

    const made = known && sent.length > 0 ? find() : null;
    if (made) {
      if (made.parent_id !== parentId) await movePage(http, made.id, parentId, 0);
      if (deleteRow) await trashRow(http, id);
      return finish(answerOf(made));
    }
    known ??= pages()?.map((page) => page.id) ?? null;
    sent.push({ parentId, title });
    const look = async () => {
      const page = find();
      return page && answerOf(page);
    };
    return finish(
      await throughView(view, (keys) =>
        call(http, rowEndpoints.convert, {
          params: { id },
          body: { parent_id: parentId, delete_row: deleteRow, ...keys },
          look,
        }),
      ),
    );
  };
}
