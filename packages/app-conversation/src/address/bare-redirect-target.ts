import { conversationPath, isConversationTab } from '@velmora/core/conversation/address/conversation-address';
import type { ConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { pageConversationChatFor } from '@velmora/hooks/conversation/chat/page-conversation-chat';

/**
 * The Navigation Rail links to the bare address. If it is pressed inside of the app, the open conversation stays open.
 */
export function bareRedirectTarget(
  { to, bare }: { to: string; bare: boolean },
  drawnBefore: boolean,
  startup: ConversationChatStartup,
): string {
  if (!bare || !drawnBefore) return to;
  const open = pageConversationChatFor(startup)?.chat.getState().activeConversation;
  return open && isConversationTab(open.type) ? conversationPath(open.type, open.id) : to;
}
