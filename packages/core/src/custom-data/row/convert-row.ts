import * as v from 'valibot';
import { call, endpoint, idAsText } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { viewKeyEntries, viewKeysOf, type ViewRef } from '../../table-view/view-ref';
import { ROW_PATH } from './row-endpoints';

export const convertRowEndpoint = endpoint({
  method: 'POST',
  path: `${ROW_PATH}/convert`,
  body: v.object({
    /** The page that gets the new one; null for the top level. */
    parent_id: v.nullable(v.string()),
    /** Puts the row into the trash afterwards. */
    delete_row: v.boolean(),
    ...viewKeyEntries,
  }),
  answer: v.object({
    id: idAsText,
    parent_id: v.nullish(idAsText, null),
    /** The address of the page in the workspace. */
    link: v.string(),
  }),
});
export type ConvertedRow = v.InferOutput<typeof convertRowEndpoint.answer>;

/** Makes a document page of a row's title and body. */
export const convertRowToPage = (
  http: HttpClient,
  id: string,
  parentId: string | null,
  deleteRow: boolean,
  view: ViewRef | null = null,
): Promise<ConvertedRow> =>
  call(http, convertRowEndpoint, {
    params: { id },
    body: { parent_id: parentId, delete_row: deleteRow, ...viewKeysOf(view) },
  });
