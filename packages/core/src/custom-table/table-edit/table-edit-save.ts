import { firstFieldError, wordsWithoutResponse } from '../../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../../http/request-failures';

export const SAVE_FAILED = '儲存失敗，請再試一次。';
export const EDIT_REFUSED = '你沒有修改這個資料表的權限。';
/** A dialog with changes stays open if somebody else deletes what it edits. Trying again would not help. */
export const EDITED_GONE = '它已經刪除，或你不能再修改它，所以沒有儲存。';
/**
 * Shown if the response to a save was lost and the second try was refused. The first try may have succeeded and given
 * the table to somebody else, so that the person may no longer change it.
 */
export const MAY_BE_SAVED = '剛才的儲存可能已經完成，而你現在不能再修改。請關閉後重新開啟確認。';

/**
 * The error message for a failed save. Everybody may make a table, so missing permissions are only mentioned for a
 * change.
 */
export function tableSaveErrorLine(error: unknown, isEdit: boolean): string {
  const failure = failureOf(error);
  if (mayHaveBeenDone(error) && failure && failure.status < 500) return MAY_BE_SAVED;
  const unanswered = wordsWithoutResponse(error);
  if (unanswered !== null) return unanswered;
  const sentence = firstFieldError(failure?.body?.errors);
  if (sentence) return sentence;
  if (!isEdit || !failure) return SAVE_FAILED;
  if (failure.status === 404) return EDITED_GONE;
  return failure.status === 403 ? EDIT_REFUSED : SAVE_FAILED;
}
