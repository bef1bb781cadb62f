export const RUN_FAILED = '執行失敗，請再試一次。';
/** Shown if there was no response, because the run may have started. */
export const RUN_UNSURE = '網站沒有回應，這次執行可能已經開始了。再按一次會接上同一次執行，不會重複。';
/** Shown when it is known that the run has started. */
export const RUN_FOUND = '剛才的執行已經開始了，在「執行紀錄」裡看得到。再按一次會重新執行。';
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
/** The message if the workflow could not be saved before the run. `why` is the reason from the editor. */
export const notRunLine = (why: string) =>
  why === '' || why.includes('沒有執行') ? why || SAVE_FAILED : `${why}這個節點沒有執行。`;
export const NOT_REACHED = '這次執行沒有跑到這個節點。';
export const RUN_STOPPED = '這次執行已經停止，這個節點沒有輸出。';
