import type { BodyDoc } from '../../document/body-doc';
import { valueOverNewest } from '../../custom-table/field/list-over-newest';
import { isSameValue } from '../../custom-table/field/same-value';
import { call, type CallOptions } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { socketHeaders } from '../../http/socket-headers';
import { holdsValues } from '../../value/holds-values';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import type { CustomDataRow, FieldValues } from './custom-data-row';
import { rowEndpoints } from './row-endpoints';

export type RowUpdate = { title: string } | { content: BodyDoc } | { custom_table_id: string };

type View = ViewRef | null;

/**
 * The person may have access to the row through another view. So if the site refuses, the row is read again without
 * naming the view.
 */
export const readRow = (http: HttpClient, id: string, view: View = null): Promise<CustomDataRow> =>
  throughView(
    view,
    (query) => call(http, rowEndpoints.read, { params: { id }, query }),
    (error) => failureOf(error) !== null,
  );

async function readNewestRow(http: HttpClient, id: string, view: View): Promise<CustomDataRow> {
  const row = await readRow(http, id, view);
  if (row.read_only) throw new Error('The row was read from the copy on this device.');
  return row;
}

/** If no response to a save arrived, finds out whether the site has saved it. Returns the saved row. */
const savedRow =
  (http: HttpClient, id: string, view: View, isSaved: (row: CustomDataRow) => boolean) => async () => {
    const row = await readRow(http, id, view);
    // An offline copy is older than the save.
    return !row.read_only && isSaved(row) ? row : null;
  };

export type RowSaveOptions = Pick<CallOptions, 'isPatient'>;

/** The site notifies every connection except `socketId`. */
export const updateRow = (
  http: HttpClient,
  id: string,
  payload: RowUpdate,
  socketId: string | null = null,
  view: View = null,
  { isPatient }: RowSaveOptions = {},
): Promise<CustomDataRow> => {
  const isSaved = (row: CustomDataRow) =>
    'title' in payload ? isSameValue(row.title, payload.title) : holdsValues(row, payload);
  return throughView(view, (keys) =>
    call(http, rowEndpoints.update, {
      params: { id },
      body: { ...payload, ...keys },
      ...socketHeaders(socketId),
      look: savedRow(http, id, view, isSaved),
      isPatient,
    }),
  );
};

/**
 * `changedFrom` has the old values of changed lists and time ranges, as the person saw them. The site replaces the whole
 * value, so what others have changed in it since is put into it before each try.
 */
export function saveFieldValues(
  http: HttpClient,
  id: string,
  values: FieldValues,
  socketId: string | null = null,
  view: View = null,
  changedFrom: FieldValues = {},
  { isPatient }: RowSaveOptions = {},
): Promise<CustomDataRow> {
  const fields = Object.keys(changedFrom);
  const overNewest = ({ field_values: newest }: CustomDataRow): FieldValues => ({
    ...values,
    ...Object.fromEntries(
      fields.map((field) => [
        field,
        valueOverNewest({ before: changedFrom[field], changed: values[field], newest: newest[field] }),
      ]),
    ),
  });
  const isSaved = (row: CustomDataRow) =>
    Object.entries(overNewest(row)).every(([field, value]) => isSameValue(row.field_values[field], value));
  return throughView(view, (keys) =>
    call(http, rowEndpoints.saveValues, {
      params: { id },
      body: {
        values: fields.length > 0 ? async () => overNewest(await readNewestRow(http, id, view)) : values,
        ...keys,
      },
      ...socketHeaders(socketId),
      look: savedRow(http, id, view, isSaved),
      isPatient,
    }),
  );
}

export const saveRowPublic = async (http: HttpClient, id: string, next: boolean): Promise<boolean> =>
  (await call(http, rowEndpoints.setPublic, { params: { id }, body: { is_public: next } })).is_public;

/** Returns the saved link. Null if the row is addressed by its id again. */
export async function saveRowSlug(http: HttpClient, id: string, slug: string): Promise<string | null> {
  return (await call(http, rowEndpoints.setSlug, { params: { id }, body: { slug } })).slug;
}

type RowStep = (http: HttpClient, id: string) => Promise<void>;
type StepEndpoint = (typeof rowEndpoints)['pin' | 'unpin' | 'archive' | 'unarchive' | 'trash' | 'restore'];

/** `isDone` receives the row as it is now, or null if it is in the trash. */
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
        // An offline copy is older than the action, so it proves nothing.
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
