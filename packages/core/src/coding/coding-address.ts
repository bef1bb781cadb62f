export function codingConversationPath(conversationId: string): string {
  return `/coding/conversation/${conversationId}`;
}
