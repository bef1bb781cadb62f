/** Shown in every chat app while the site does not respond. */
export const CONVERSATION_NOT_READ = '現在讀不到這個對話，請稍後再試。';

/** Shown in every chat app when the address leads to no conversation. */
export const CONVERSATION_NOT_FOUND = '找不到這個對話，或你沒有權限打開它。';
