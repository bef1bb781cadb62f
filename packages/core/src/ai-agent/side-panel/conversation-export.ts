export const CONVERSATION_EXPORT_WORDS = {
  title: '匯出對話資訊',
  note: '在新分頁以 JSON 打開這段對話存著的全部資料，可以整段複製。',
  button: '匯出資料',
} as const;

/** A page of the site. It has a sign-in of its own, and is only open to a Super Admin. */
export function aiConversationExportPath(conversationId: string): string {
  return `/ai-conversation-export/${encodeURIComponent(conversationId)}`;
}
