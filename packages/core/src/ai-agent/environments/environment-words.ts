import type { CloudState } from './environment';

export const ENVIRONMENT_WORDS = {
  title: '環境',
  computer: '電腦',
  online: '在線',
  offline: '離線',
  allowWrites: '寫入檔案不用先問',
  allowWritesNote: 'AI 可以直接新增與修改這裡的檔案。',
  allowCommands: '執行指令不用先問',
  allowCommandsNote: 'AI 可以直接執行指令。指令也能動到這個資料夾以外的東西。',
  allowRecordings: '錄影不用先問',
  allowRecordingsNote: 'AI 可以直接錄下那台電腦的畫面。',
  notSaved: '沒有存起來，請再試一次。',
} as const;

/** Only states that mean a problem with the files have a text. The site shows the same texts: keep them equal. */
export const CLOUD_STATE_WORDS: Partial<Record<CloudState, string>> = {
  too_large: '檔案太大，無法保存，請刪掉一些檔案。',
  lost: '雲端的檔案已經不在了：沙盒到了期限被刪除，下一次工作會重新建立資料夾。',
  expired: '這段對話的資料夾 30 天沒有工作，已經刪除；下一次工作會重新建立資料夾。',
};

/** Shown in the draft of a Coding Conversation whose Environment is cloned from a repository. */
export const ENVIRONMENT_CLONE_WORDS = {
  cloning: '正在從 GitHub 複製…',
  failedEmpty: '環境已經建好，是空的。',
};

export function cloudStateWordsOf(state: CloudState | null): string | null {
  return (state && CLOUD_STATE_WORDS[state]) ?? null;
}
