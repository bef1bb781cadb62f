import { messageForPerson } from '@velmora/core/http/failure-lines';
import { isRetryable } from '@velmora/core/http/is-retryable';
import { failureOf, OfflineError } from '@velmora/core/http/request-failures';

export const PAGE_SAVE_FAILED = '儲存失敗，會再試一次';

/** Without this, the page would look empty. */
export const BODY_READ_FAILED = '內容讀取失敗，會再試一次';
export const BODY_READ_REFUSED = '內容讀取失敗，請稍後重新打開這個頁面。';

export const CUT_OFF = '目前離線，暫時不能輸入。寫好的內容會在恢復連線後存起來，到時就能接著寫。';

export const BODY_UNDRAWABLE =
  '內文有無法顯示的內容。為了不弄丟它，這一頁暫時不能編輯；你可以從「版本紀錄」還原先前的版本。';

export const EDITS_REFUSED = '剛才的修改沒有存起來，離開這個頁面就會消失，請先複製。';

export const NOT_CREATED = '這個頁面還沒有建立，所以寫的內容都還沒存起來。';

export const notCreatedLine = (error: unknown) => NOT_CREATED + messageForPerson(error, '');

/** A save or read that has failed. It is cleared by a later successful one. */
export interface SaveFailure {
  error: unknown;
}

export const refusalReason = (error: unknown) =>
  failureOf(error)?.status === 401
    ? '登入已經結束。'
    : messageForPerson(error, '頁面已鎖定或移除，或你已沒有編輯權限。');

export const isRefusal = (failure: SaveFailure | null): failure is SaveFailure =>
  failure !== null && !isRetryable(failure.error);

/**
 * The message under the title of a page. If the site has refused a change for good, it does not say that it will be
 * tried again.
 */
export function saveLineOf(facts: {
  body: SaveFailure | null;
  title: SaveFailure | null;
  read: SaveFailure | null;
  isCutOff: boolean;
  isCreatedLate: boolean;
}): string | null {
  const { body, title, read, isCutOff, isCreatedLate } = facts;
  // What had to wait for the connection is sent as soon as that is back, so nothing has failed.
  const hasFailed = [body, title].some((each) => each && !(each.error instanceof OfflineError));
  if (isRefusal(body)) return EDITS_REFUSED + refusalReason(body.error);
  if (isRefusal(title)) return `標題沒有存起來：${refusalReason(title.error)}`;
  if (isCutOff) return CUT_OFF;
  if (isCreatedLate) return NOT_CREATED;
  if (read) return isRefusal(read) ? BODY_READ_REFUSED : BODY_READ_FAILED;
  return hasFailed ? PAGE_SAVE_FAILED : null;
}
