/**
 * Holds the Chinese texts for the profile of a project, including those for leaving and deleting
 * it; the functions put the project's name into a sentence.
 */
export const PROJECT_PROFILE_READ_FAILED = '載入專案設定失敗';

export const PROJECT_NAME_LABEL = '專案名稱';
export const EMAIL_DOMAIN_LABEL = '電子郵件網域';
export const EMAIL_DOMAIN_PLACEHOLDER = 'example.com';
export const EMAIL_DOMAIN_NOTE =
  '填了之後，用這個網域信箱註冊並通過驗證的使用者會自動加入這個專案。留空表示不自動加入。';

export const PROJECT_CODE_LABEL = '專案代號';
export const PROJECT_CODE_RENAMES =
  '改了代號，這個專案每一個工作流工具的名字都會跟著改，勾了它們的 AI Agent 不會掉線。';

export const DANGER_ZONE_TITLE = '離開或刪除';
export const LEAVE_PROJECT_LABEL = '離開專案';
export const LEAVE_CONFIRM_LABEL = '離開';
export const LEAVE_PROJECT_FAILED = '離開專案失敗';
export const OWN_ACCOUNT_UNKNOWN = '找不到你的帳號資料，請重新整理頁面再試一次。';
export const DELETE_PROJECT_LABEL = '刪除專案';
export const DELETE_PROJECT_FAILED = '刪除專案失敗';

export const leaveQuestion = (name: string): string =>
  `確定要離開「${name}」嗎？之後要再加入，需要專案擁有者同意。`;

export const deleteProjectWarning = (name: string): string =>
  `刪除「${name}」之後，這個專案的文件、表格、自動化流程和聊天設定都會跟著收起來，工作區裡看不到了。`;

/**
 * The name is shown untrimmed, because deleteNameMatches compares the typed text exactly: for a
 * project called 'A ', typing 'A' is not enough.
 */
export const deleteProjectTypeLine = (name: string): string => `要繼續，請輸入專案名稱「${name}」。`;
