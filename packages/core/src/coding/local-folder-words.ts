/*
 * Turns a refusal from a folder's actions into the text shown to the user. `folderRefusalWords`
 * unpacks the refusal, and `localFolderReasonWords` picks between a fixed text and one with the
 * details that came along.
 */
import type { LocalFolderReason, LocalFolderRefusal } from '../platform/local-folder-answer';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '../platform/offline-words';

export const ENVIRONMENT_ACTIONS_ELSEWHERE = '請在這台電腦的桌面版查看';

/**
 * The `Record` type demands a text for every reason, so a new reason does not compile until it has
 * one here.
 */
export const REASON_WORDS: Record<LocalFolderReason, string> = {
  not_a_picked_folder: '這個環境不在這台電腦上。',
  folder_missing: '這台電腦上找不到這個環境的資料夾。',
  outside_folder: '這個路徑不在環境裡。',
  not_found: '找不到這個檔案。',
  git_missing: '這台電腦沒有安裝 git。',
  not_a_repository: '這個環境不是 git repository。',
  timed_out: 'git 沒有在時間內完成。',
  git_failed: 'git 沒有完成。',
  bad_branch_name: '這不是可以用的分支名稱。',
  no_such_branch: '這個環境沒有這個分支。',
  branch_exists: '已經有這個名稱的分支。',
  empty_message: '請寫 Commit 訊息。',
  nothing_to_commit: '沒有要 commit 的變更。',
  no_branch: '目前不在任何分支上，請先切換到一個分支。',
  no_remote: '這個環境沒有 origin。',
  no_upstream: '這個分支還沒 push，請先 Push。',
  unpushed_commits: '這個分支有還沒 push 的 commit，請先 Push。',
  not_github: '這個環境的 origin 不是 GitHub，不能在這裡建立 PR。',
  folder_working: '這個環境有子任務正在進行，請等它結束再做。',
  not_a_folder: '這不是一個資料夾。',
  not_a_file: '這不是一個檔案。',
  too_large: '這個檔案太大，不顯示內容。',
  no_such_command: '這個背景指令已經停了。',
  environment_starting: '環境啟動中…',
  environment_unavailable: '這個環境無法啟動。',
  no_github_account: '這個環境還沒有 GitHub 帳號。',
  github_account_unavailable:
    '環境的 GitHub 帳號不能用了：請在「憑證」重新連結，或在環境的「編輯」換一個帳號。',
  wsl_share_folder: '這個環境的資料夾在 WSL 裡，請建立一個位置是 WSL 的環境。',
  unreachable_name: '這個路徑有 Windows 讀不到的字元（\\ : * ? " < > |），或以點或空白結尾。',
  needs_connection: NEEDS_CONNECTION_TO_VIEW_WORDS,
  no_sandbox: '這段對話還沒有開始工作。',
  no_response: '沒有收到回應，可能已經完成。',
  changes_differ: '變更和剛才列出的不一樣了，所以還沒有 Commit。請看過新的清單，再按一次。',
};

/**
 * Details are used only for the reasons checked here. With any other reason, or with an empty
 * message, the fixed text is returned.
 */
export function localFolderReasonWords(
  reason: LocalFolderReason,
  message?: string,
  limits?: { size: number; most: number },
): string {
  if (message && reason === 'git_failed') return `git 沒有完成：${message}`;
  if (message && reason === 'environment_unavailable') return `這個環境無法啟動：${message}`;
  // For these reasons the message replaces the fixed text instead of being appended to it.
  if (message && ['no_sandbox', 'unreachable_name', 'no_response'].includes(reason)) return message;
  if (limits && reason === 'too_large')
    return `這個檔案有 ${sizeWords(limits.size)}，超過 ${sizeWords(limits.most)}，不顯示內容。`;
  return REASON_WORDS[reason];
}

export function folderRefusalWords({ reason, message, size, most }: LocalFolderRefusal): string {
  // Both numbers are needed for the sentence. Comparing with undefined keeps a size of 0 as a real
  // value.
  const limits = size === undefined || most === undefined ? undefined : { size, most };
  return localFolderReasonWords(reason, message, limits);
}

/**
 * The size in decimal units, as the limits are given: 1,000,000 bytes are "1 MB". It is rounded up, because a size just
 * over a limit must not look like the limit.
 */
export function sizeWords(bytes: number): string {
  if (bytes < 1000) return `${bytes} B`;
  const [unit, name] = bytes < 1e6 ? [1e3, 'KB'] : bytes < 1e9 ? [1e6, 'MB'] : [1e9, 'GB'];
  // Multiplying before dividing keeps exact sizes exact: 1,100 bytes give 110 and "1.1 KB", while
  // 1.1 * 100 is slightly over 110 and would round up to 1.11. One byte over 1 MB gives "1.01 MB".
  return `${Math.ceil((bytes * 100) / unit) / 100} ${name}`;
}
