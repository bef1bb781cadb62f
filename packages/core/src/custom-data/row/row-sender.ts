import type { HttpClient } from '../../http/http-client';
import { systemTimers } from '../../time/timers';
import { withinTime } from '../../time/within-time';
import type { ViewRef } from '../../table-view/view-ref';
import type { CustomDataRow, FieldValues } from './custom-data-row';
import { readRow, saveFieldValues, updateRow, type RowSaveOptions, type RowUpdate } from './row-requests';

/** The requests for a saved row. `through` is the view in which the row is open. */
export const rowSenderRequestsOver = (http: HttpClient) => ({
  updateRow: (
    rowId: string,
    payload: RowUpdate,
    socketId: string | null,
    through: ViewRef | null,
    options?: RowSaveOptions,
  ) => updateRow(http, rowId, payload, socketId, through, options),
  saveFieldValues: (
    rowId: string,
    values: FieldValues,
    socketId: string | null,
    through: ViewRef | null,
    changedFrom?: FieldValues,
    options?: RowSaveOptions,
  ) => saveFieldValues(http, rowId, values, socketId, through, changedFrom, options),
  readRow: (rowId: string, through: ViewRef | null) => readRow(http, rowId, through),
});

export type RowSenderRequests = ReturnType<typeof rowSenderRequestsOver>;

/** Sends the changes that were made to a row in its dialog or in a grid. */
export interface RowSender {
  updateRow(rowId: string, payload: RowUpdate): Promise<CustomDataRow>;
  /** `changedFrom` holds the old values of the changed lists, as the person saw them. */
  saveFields(rowId: string, values: FieldValues, changedFrom?: FieldValues): Promise<CustomDataRow>;
  readRow(rowId: string): Promise<CustomDataRow>;
  /** The view that the requests currently name. */
  through(): ViewRef | null;
}

export interface RowSenderParts {
  socketId(): string | null;
  view(): ViewRef | null;
  /** The saves begin when this has resolved. */
  earlierSaves?: Promise<unknown> | undefined;
  /** Whether nobody waits for the saves any more, so that they may take until the connection returns. */
  isPatient?(): boolean;
}

/**
 * `socketId` and `view` are read at each request, because the connection may be established later, and a row that is
 * moved to another table continues in another view.
 */
const EARLIER_SAVES_WITHIN_MS = 10_000;

export function rowSenderFor(
  requests: RowSenderRequests,
  { socketId, view, earlierSaves, isPatient = () => false }: RowSenderParts,
): RowSender {
  const inTurn = async <Answer>(send: () => Promise<Answer>) => {
    if (isPatient()) await earlierSaves;
    else if (earlierSaves) await withinTime(() => earlierSaves, EARLIER_SAVES_WITHIN_MS, systemTimers);
    return send();
  };
  return {
    updateRow: (rowId, payload) =>
      inTurn(() => requests.updateRow(rowId, payload, socketId(), view(), { isPatient: isPatient() })),
    saveFields: (rowId, values, changedFrom) =>
      inTurn(() =>
        requests.saveFieldValues(rowId, values, socketId(), view(), changedFrom, { isPatient: isPatient() }),
      ),
    readRow: (rowId) => requests.readRow(rowId, view()),
    through: view,
  };
}
