/**
 * Holds the wording for connected apps and for making, showing and copying a personal token.
 */
export const CLIENT_SIGN_INS_TITLE = '已連結的應用程式';
export const CLIENT_SIGN_INS_NOTE =
  '正在用你的帳號登入的手機、瀏覽器與外部應用程式。撤銷一個，它在那裡就會被登出。';
export const PERSONAL_TOKENS_TITLE = '個人權杖';
export const PERSONAL_TOKENS_NOTE = '給你自己的程式或工具用：它帶著權杖呼叫網站，就等於是你。';
export const PERSONAL_TOKEN_ADD_LABEL = '建立個人權杖';
export const PERSONAL_TOKEN_NAME_LABEL = '名稱';
export const PERSONAL_TOKEN_NAME_PLACEHOLDER = '例如：每週報表腳本';
export const PERSONAL_TOKEN_SCOPES_LABEL = '權限';
export const PERSONAL_TOKEN_LIFETIME_LABEL = '期限';
export const PERSONAL_TOKEN_CANCEL = '取消';
export const PERSONAL_TOKEN_SUBMIT = '建立';
/**
 * `personalTokenRefusal` hands this to `errorMessage` when no field has a message of its own.
 */
export const PERSONAL_TOKEN_MAKE_FAILED = '建立不了，請再試一次。';
export const PERSONAL_TOKEN_REVEAL_TITLE = '個人權杖已建立';
/**
 * The site sends the token's text only once, so it cannot be shown again later.
 */
export const PERSONAL_TOKEN_SHOWN_ONCE = '這個權杖只會顯示這一次，請現在複製保存。';
export const PERSONAL_TOKEN_COPY = '複製';
export const PERSONAL_TOKEN_COPIED = '已複製';
export const PERSONAL_TOKEN_BEARER_HOW =
  '呼叫網站時，把它放在 Authorization 標頭：Bearer 加上一個空格，再接權杖。';
export const PERSONAL_TOKEN_REVEAL_DONE = '完成';
