import type { ToolApprovalRequest } from '../approval/tool-approval';

export const BROWSER_COMPUTER_WORDS = {
  label: '瀏覽器',
  notSaved: '無法改用這台電腦，請再試一次。',
} as const;

export const browserComputerLine = (name: string) => `${BROWSER_COMPUTER_WORDS.label}：${name}`;

export const BROWSER_MENU_WORDS = {
  button: '瀏覽器',
  none: '這段對話還沒有指定要用哪台電腦的瀏覽器。',
  useThisComputer: '在這台電腦使用瀏覽器',
  moveHere: '改用這台電腦',
  noChrome: 'AI 透過 Google Chrome 瀏覽網站，但這台電腦還沒有安裝。',
  getChrome: '下載 Google Chrome',
  openWindow: '打開 Chrome 視窗',
  signInTitle: '在網站登入',
  signInHint: '先在這裡登入網站，AI 之後就能沿用你的登入。',
  signInPlaceholder: 'example.com',
  signInButton: '開啟',
  signInNotWeb: '請輸入 http 或 https 的網址。',
  signInTooManyTabs: '這段對話的分頁已達上限，請先關掉一些。',
  manageSites: '管理永遠允許的網站',
  clearProfile: '清除瀏覽資料',
  clearProfileQuestion:
    '這會關閉 AI 使用的 Chrome，並刪除其中所有的登入狀態、Cookie 與網站資料。你平常使用的 Chrome 不受影響。',
  clearProfileConfirm: '清除',
  clearProfileFailed: '瀏覽資料沒有清除完，登入狀態可能還在。請再試一次。',
} as const;

export const CHROME_DOWNLOAD_ADDRESS = 'https://www.google.com/chrome/';

/** `name` is empty if the person no longer has that computer. */
export function browserMenuElsewhereWords(name: string): string {
  return `這段對話使用另一台電腦${name && `「${name}」`}的瀏覽器。`;
}

/** The text of the notification when the agent asks the person to take over the browser. */
export function whatTheAgentAsks({ reason, label }: ToolApprovalRequest): string {
  return reason?.trim() || label || '請到瀏覽器完成這一步。';
}
