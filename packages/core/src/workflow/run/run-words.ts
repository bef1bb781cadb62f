import { serverMessage } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';

export const RUN_FAILED = '執行失敗，請再試一次。';
/** Shown if there was no response, because the run may have started. */
export const RUN_UNSURE = '網站沒有回應，這次執行可能已經開始了。再執行以前，請先看看「執行紀錄」。';
/** Shown if another window has saved the workflow. */
export const RUN_OTHER_GRAPH = '這個工作流剛才在別處存過，所以沒有執行。看過新的一版，再執行一次。';
/** The error message if a run did not start, or if that is not known. */
export const startFailureLine = (error: unknown, words = RUN_FAILED): string =>
  // The site's message for a 404 is not written for people.
  failureOf(error)?.status === 404 ? words : serverMessage(error, words, RUN_UNSURE);

export const STOP_FAILED = '停止失敗，請再試一次。';
export const RETRY_FAILED = '重試失敗，請再試一次。';
export const OPEN_FAILED = '這次執行打不開，請再試一次。';
export const RUN_LOST = '這次執行已經讀不到了，可能被刪除了，或是你不能再看它。';

export const OLD_RUN_TEXT = '這是那次執行時的流程圖，只能看，不能改。';
export const OLD_VERSION_TEXT = '這是以前的版本，只能看，不能改。';

export const RUN_NODE_UNREAD = '讀不到這個節點的資料。';
/** Shown in place of the output of a node that is still running. */
export const NODE_NOT_ENDED = '這個節點還沒有執行完。';

// The messages in the dialog of a node about running only this node.
const SAVE_FAILED = '沒有存檔成功，所以這個節點沒有執行。先把存檔的問題修好再試一次。';
/**
 * The message if the workflow could not be saved before the run. `why` is the reason from the editor, which may already
 * say that nothing was run.
 */
export const notRunLine = (why: string) => (why.includes('沒有執行') ? why : why + SAVE_FAILED);
export const NOT_REACHED = '這次執行沒有跑到這個節點。';
export const RUN_STOPPED = '這次執行已經停止，這個節點沒有輸出。';
