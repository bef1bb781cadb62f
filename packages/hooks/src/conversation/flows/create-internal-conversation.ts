import { createConversation } from '@velmora/core/conversation/requests/conversation-requests';
import type { ChatEnvironment } from '../../chat/chat-environment';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

/** Returns whether the site made it. It opens unless the person has opened another one meanwhile. */
export async function createInternalConversation(
  { http }: Pick<ChatEnvironment, 'http'>,
  chat: ConversationChatStore,
  participantIds: readonly string[],
  title: string | undefined,
  isGroup: boolean,
  clientKey: string = crypto.randomUUID(),
): Promise<boolean> {
  const isCurrent = chat.getState().startPendingOpen();
  const made = await createConversation(http, {
    type: 'internal',
    title: isGroup ? title : undefined,
    participantIds,
    isGroup,
    clientKey,
  });
  if (made && isCurrent()) void chat.getState().selectConversation(made);
  return made !== null;
}
