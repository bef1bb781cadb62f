/** What a person is told whose link leads to no conversation, in both chats. */
export const CONVERSATION_NOT_FOUND = '找不到這個對話，或你沒有權限打開它。';
