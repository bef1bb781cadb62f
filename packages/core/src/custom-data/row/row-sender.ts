import type { HttpClient } from '../../http/http-client';
import { createOneAfterAnother } from '../../async/one-after-another';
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

/** Starts a write when the one before it of the same name has ended. */
export type RowWritesInTurn = <Result>(write: () => Promise<Result>, name: string) => Promise<Result>;

export interface RowSenderParts {
  socketId(): string | null;
  view(): ViewRef | null;
  /** Shared by all that may save the same row, such as a box and the one that is opened after it. */
  inTurn?: RowWritesInTurn;
}

/**
 * The socket and the view are asked at each send: the live socket connects after a box is set up, and a row that
 * changes its table goes on in another view. Two saves of one thing never overtake each other on their way, or the
 * site would keep the older one.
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
  saveFields: (rowId, values) =>
    inTurn(() => requests.saveFieldValues(rowId, values, socketId(), view()), `${rowId} values`),
  readRow: (rowId) => requests.readRow(rowId, view()),
  through: view,
});
