import type { BodyDoc } from '../../document/body-doc';
import { call, type AnswerOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { socketHeaders } from '../../http/socket-headers';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import type { CustomDataRow, FieldValues } from './custom-data-row';
import { rowEndpoints } from './row-endpoints';

export type RowUpdate = { title: string } | { content: BodyDoc } | { custom_table_id: string };

type View = ViewRef | null;

export const createRow = (
  http: HttpClient,
  tableId: string,
  view: View = null,
  clientKey: string = crypto.randomUUID(),
): Promise<CustomDataRow> =>
  throughView(view, (keys) =>
    call(http, rowEndpoints.create, {
      body: { custom_table_id: tableId, client_key: clientKey, ...keys },
    }),
  );

/** The view may also refuse a row that its reader sees in others, so any refused read is tried without it. */
export const readRow = (http: HttpClient, id: string, view: View = null): Promise<CustomDataRow> =>
  throughView(
    view,
    (query) => call(http, rowEndpoints.read, { params: { id }, query }),
    (error) => failureOf(error) !== null,
  );

/** The site tells of the change on every connection but that of `socketId`. */
export const updateRow = (
  http: HttpClient,
  id: string,
  payload: RowUpdate,
  socketId: string | null = null,
  view: View = null,
): Promise<CustomDataRow> =>
  throughView(view, (keys) =>
    call(http, rowEndpoints.update, {
      params: { id },
      body: { ...payload, ...keys },
      ...socketHeaders(socketId),
    }),
  );

export const saveFieldValues = (
  http: HttpClient,
  id: string,
  values: FieldValues,
  socketId: string | null = null,
  view: View = null,
): Promise<CustomDataRow> =>
  throughView(view, (keys) =>
    call(http, rowEndpoints.saveValues, {
      params: { id },
      body: { values, ...keys },
      ...socketHeaders(socketId),
    }),
  );

/** The page that a row became. */
export type ConvertedRow = AnswerOf<typeof rowEndpoints.convert>;

export interface RowConversion {
  parentId: string | null;
  deleteRow: boolean;
  clientKey: string;
}

export const convertRowToPage = (
  http: HttpClient,
  id: string,
  { parentId, deleteRow, clientKey }: RowConversion,
  view: View = null,
): Promise<ConvertedRow> =>
  throughView(view, (keys) =>
    call(http, rowEndpoints.convert, {
      params: { id },
      body: { parent_id: parentId, delete_row: deleteRow, client_key: clientKey, ...keys },
    }),
  );

export const saveRowPublic = async (http: HttpClient, id: string, next: boolean): Promise<boolean> =>
  (await call(http, rowEndpoints.setPublic, { params: { id }, body: { is_public: next } })).is_public;

/** Resolves with the link as the site saved it: null once the row goes by its id again. */
export async function saveRowSlug(http: HttpClient, id: string, slug: string): Promise<string | null> {
  return (await call(http, rowEndpoints.setSlug, { params: { id }, body: { slug } })).slug;
}

type RowStep = (http: HttpClient, id: string) => Promise<void>;
type StepEndpoint = (typeof rowEndpoints)['pin' | 'unpin' | 'archive' | 'unarchive' | 'trash' | 'restore'];

/** `isDone` is told the row as it is now, which is null in the trash. */
const stepOf =
  (step: StepEndpoint, isDone: (row: CustomDataRow | null) => boolean): RowStep =>
  (http, id) =>
    call(http, step, {
      params: { id },
      async look() {
        const row = await readRow(http, id).catch((error: unknown) => {
          if (failureOf(error)?.status === 404) return null;
          throw error;
        });
        // The copy that is read without a connection is older than the step.
        return !row?.read_only && isDone(row);
      },
    });

export const pinRow = stepOf(rowEndpoints.pin, (row) => !!row?.pinned_at);
export const unpinRow = stepOf(rowEndpoints.unpin, (row) => row?.pinned_at === null);
export const archiveRow = stepOf(rowEndpoints.archive, (row) => !!row?.archived_at);
export const unarchiveRow = stepOf(rowEndpoints.unarchive, (row) => row?.archived_at === null);
export const trashRow = stepOf(rowEndpoints.trash, (row) => row === null);
export const restoreRow = stepOf(rowEndpoints.restore, (row) => row !== null);
export const forceDeleteRow: RowStep = (http, id) => call(http, rowEndpoints.forceDelete, { params: { id } });
