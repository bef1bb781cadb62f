import { firstFieldError } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';
import type { TableSaveBody } from '../table/table-endpoints';

/** One tab of a box that saves a table with a single 儲存. It is read anew each time the save asks. */
export interface TableEditPart {
  /** The reader may change this part. */
  editable(): boolean;
  changed(): boolean;
  /** What the part adds to the body. */
  piece(): TableSaveBody;
  /** Something is missing without which the part cannot be saved. */
  incomplete?(): boolean;
  /** A question before the body is sent. Resolves with whether the save goes on. */
  step?(body: TableSaveBody): Promise<boolean>;
}

type Parts = readonly TableEditPart[];

export const sentParts = (parts: Parts): TableEditPart[] =>
  parts.filter((part) => part.editable() && part.changed());

/** An empty body is not sent: the box closes as after a save. */
export const tableEditBodyOf = (parts: Parts): TableSaveBody =>
  Object.assign({}, ...sentParts(parts).map((part) => part.piece())) as TableSaveBody;

export const tableEditSaveShown = (parts: Parts): boolean => parts.some((part) => part.editable());

export const tableEditSaveBlocked = (parts: Parts): boolean =>
  parts.some((part) => part.editable() && !!part.incomplete?.());

export const SAVE_FAILED = '儲存失敗，請再試一次。';
export const EDIT_REFUSED = '你沒有修改這個資料表的權限。';

/** The one line of a failed save. Anybody may make a table, so only a change is refused for want of rights. */
export function tableSaveErrorLine(error: unknown, isEdit: boolean): string {
  const failure = failureOf(error);
  const sentence = firstFieldError(failure?.body?.errors);
  if (sentence) return sentence;
  return failure?.status === 403 && isEdit ? EDIT_REFUSED : SAVE_FAILED;
}
