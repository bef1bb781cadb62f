import type { HttpClient } from '../../http/http-client';
import type { ViewRef } from '../../table-view/view-ref';
import type { CustomDataRow, FieldValues } from './custom-data-row';
import { readRow, saveFieldValues, updateRow, type RowUpdate } from './row-requests';

/** The requests of a row that exists, over one client. */
export const rowSenderRequestsOver = (http: HttpClient) => ({
  updateRow: (rowId: string, payload: RowUpdate, socketId: string | null, through: ViewRef | null) =>
    updateRow(http, rowId, payload, socketId, through),
  saveFieldValues: (rowId: string, values: FieldValues, socketId: string | null, through: ViewRef | null) =>
    saveFieldValues(http, rowId, values, socketId, through),
  readRow: (rowId: string, through: ViewRef | null) => readRow(http, rowId, through),
});

export type RowSenderRequests = ReturnType<typeof rowSenderRequestsOver>;

/** How a box or a grid sends what was changed of a row. */
export interface RowSender {
  updateRow(rowId: string, payload: RowUpdate): Promise<CustomDataRow>;
  saveFields(rowId: string, values: FieldValues): Promise<CustomDataRow>;
  readRow(rowId: string): Promise<CustomDataRow>;
  /** The view that the requests name now. */
  through(): ViewRef | null;
}

/**
 * Both are asked at each send: the live socket connects after a box is set up, and a row that changes its table goes
 * on in another view.
 */
export const rowSenderFor = (
  requests: RowSenderRequests,
  { socketId, view }: { socketId(): string | null; view(): ViewRef | null },
): RowSender => ({
  updateRow: (rowId, payload) => requests.updateRow(rowId, payload, socketId(), view()),
  saveFields: (rowId, values) => requests.saveFieldValues(rowId, values, socketId(), view()),
  readRow: (rowId) => requests.readRow(rowId, view()),
  through: view,
});
