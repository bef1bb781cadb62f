import { conversationPath } from '@velmora/core/conversation/address/conversation-address';
import { createConversation } from '@velmora/core/conversation/requests/conversation-requests';
import type { ChatEnvironment } from '../../chat/chat-environment';
import { atPress } from '@velmora/core/web/press/at-press';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

export async function createInternalConversation(
  { http }: Pick<ChatEnvironment, 'http'>,
  chat: ConversationChatStore,
  participantIds: readonly string[],
  title: string | undefined,
  isGroup: boolean,
  clientKey: string = crypto.randomUUID(),
): Promise<void> {
  const press = atPress();
  const made = await createConversation(http, {
    type: 'internal',
    title: isGroup ? title : undefined,
    participantIds,
    isGroup,
    clientKey,
  });
  press.ifStillWaiting(() => void chat.getState().selectConversation(made), {
    title: '已建立聊天',
    to: conversationPath('internal', made.id),
  });
}
