import { firstFieldError } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';

export const SAVE_FAILED = '儲存失敗，請再試一次。';
export const EDIT_REFUSED = '你沒有修改這個資料表的權限。';

/** The one line of a failed save. Anybody may make a table, so only a change is refused for want of rights. */
export function tableSaveErrorLine(error: unknown, isEdit: boolean): string {
  const failure = failureOf(error);
  const sentence = firstFieldError(failure?.body?.errors);
  if (sentence) return sentence;
  return failure?.status === 403 && isEdit ? EDIT_REFUSED : SAVE_FAILED;
}
