import type { HttpClient } from '../../http/http-client';
import { createOneAfterAnother } from '../../async/one-after-another';
import type { ViewRef } from '../../table-view/view-ref';
import type { CustomDataRow, FieldValues } from './custom-data-row';
import { readRow, saveFieldValues, updateRow, type RowUpdate } from './row-requests';

/** The requests for a saved row. */
export const rowSenderRequestsOver = (http: HttpClient) => ({
  updateRow: (rowId: string, payload: RowUpdate, socketId: string | null, through: ViewRef | null) =>
    updateRow(http, rowId, payload, socketId, through),
  saveFieldValues: (
    rowId: string,
    values: FieldValues,
    socketId: string | null,
    through: ViewRef | null,
    changedFrom?: FieldValues,
  ) => saveFieldValues(http, rowId, values, socketId, through, changedFrom),
  readRow: (rowId: string, through: ViewRef | null) => readRow(http, rowId, through),
});

export type RowSenderRequests = ReturnType<typeof rowSenderRequestsOver>;

/** Sends the changes that were made to a row in its dialog or in a grid. */
export interface RowSender {
  updateRow(rowId: string, payload: RowUpdate): Promise<CustomDataRow>;
  /** `changedFrom` holds the lists that the person saw and changed. */
  saveFields(rowId: string, values: FieldValues, changedFrom?: FieldValues): Promise<CustomDataRow>;
  readRow(rowId: string): Promise<CustomDataRow>;
  /** The view that the requests currently name. */
  through(): ViewRef | null;
}

/** Runs a write after the previous one with the same name has ended. */
export type RowWritesInTurn = <Result>(write: () => Promise<Result>, name: string) => Promise<Result>;

export interface RowSenderParts {
  socketId(): string | null;
  view(): ViewRef | null;
  /** Shared by all components that may save the same row, such as its dialog and the next one for the same row. */
  inTurn?: RowWritesInTurn;
}

/**
 * `socketId` and `view` are read at each request, because the connection may be established later, and a row that is
 * moved to another table continues in another view. Saves of the same thing are sent one after the other, because
 * otherwise the site might keep the older one.
 */
export const rowSenderFor = (
  requests: RowSenderRequests,
  { socketId, view, inTurn = createOneAfterAnother<string>() }: RowSenderParts,
): RowSender => ({
  updateRow: (rowId, payload) =>
    inTurn(
      () => requests.updateRow(rowId, payload, socketId(), view()),
      `${rowId} ${Object.keys(payload).join()}`,
    ),
  saveFields: (rowId, values, changedFrom) =>
    inTurn(() => requests.saveFieldValues(rowId, values, socketId(), view(), changedFrom), `${rowId} values`),
  readRow: (rowId) => requests.readRow(rowId, view()),
  through: view,
});
