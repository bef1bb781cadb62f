import { firstFieldError, NO_RESPONSE_WORDS } from '../../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../../http/request-failures';

export const SAVE_FAILED = '儲存失敗，請再試一次。';
export const EDIT_REFUSED = '你沒有修改這個資料表的權限。';
/**
 * For a save whose response was lost, and whose second try is refused. The first try may have handed the table or the
 * view over to somebody else, and with it the right to save.
 */
export const MAY_BE_SAVED = '剛才的儲存可能已經完成，而你現在不能再修改。請關閉後重新開啟確認。';

/** The one line of a failed save. Anybody may make a table, so only a change is refused for want of rights. */
export function tableSaveErrorLine(error: unknown, isEdit: boolean): string {
  const failure = failureOf(error);
  if (mayHaveBeenDone(error)) return failure && failure.status < 500 ? MAY_BE_SAVED : NO_RESPONSE_WORDS;
  const sentence = firstFieldError(failure?.body?.errors);
  if (sentence) return sentence;
  if (!isEdit || !failure) return SAVE_FAILED;
  return failure.status === 403 ? EDIT_REFUSED : SAVE_FAILED;
}
