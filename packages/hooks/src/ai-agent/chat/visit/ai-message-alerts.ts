import { aiAgentPath } from '@velmora/core/ai-agent/ai-agent-address';
import { type AiChatAppName, isOfApp } from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  alertedConversation,
  newAiMessageHandling,
} from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { codingConversationPath } from '@velmora/core/coding/coding-address';
import type { Message } from '@velmora/core/conversation/message';
import { hasDialogs } from '@velmora/core/web/leave/dialogs-of-page';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import {
  createNewMessageNotifier,
  type NewMessageNotifier,
  repliesReadHere,
} from '@velmora/sync/conversation/new-message-notifier';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { type MarkReadWhileVisible, markReadWhileVisible } from '../../../chat/mark-read-while-visible';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

export interface AiMessageAlerts {
  /** Resolves when new messages are being watched. */
  start(reader: LocalChatReader): Promise<void>;
  dispose(): void;
}

/**
 * Notifies the person of new messages in the AI Conversations of one app. Other messages are handled by the page's own
 * alerts.
 */
export function createAiMessageAlerts(
  parts: AiChatParts,
  chat: AiChatStore,
  list: AiConversationListStore,
  app: AiChatAppName = 'ai-agent',
): AiMessageAlerts {
  let current: NewMessageNotifier | null = null;
  let reading: MarkReadWhileVisible | null = null;
  let stopFollowing = () => {};

  const open = (conversationId: string) => {
    // If the person has left the app, selecting the conversation would mark it as read without showing it. If a dialog
    // is open, only the shell can close it, after a question if text would be lost. So in both cases the address of the
    // conversation is opened instead.
    const leavesDialogs = hasDialogs() && conversationId !== chat.getState().activeConversation?.id;
    if (!current || leavesDialogs) return parts.openAddress?.(addressOf(conversationId, app));
    const { conversations, status } = list.getState();
    void chat.getState().selectConversation(alertedConversation(conversations, status, conversationId));
  };

  const isSeen = (message: Pick<Message, 'conversation_id'>) =>
    newAiMessageHandling(message, {
      screenVisible: parts.visibility.isVisible(),
      openConversationId: chat.getState().activeConversation?.id ?? null,
    }) === 'mark-read';

  const handle = (message: Message) => {
    if (isSeen(message)) reading?.seen(message.conversation_id, message.created_at);
    else parts.showMessageAlert(message, () => open(message.conversation_id));
  };

  const dispose = () => {
    stopFollowing();
    reading?.stop();
    current?.stop();
    current = null;
  };

  return {
    start(reader) {
      dispose();
      const notifier = createNewMessageNotifier({
        reader,
        currentUserId: parts.currentUser.id,
        async onNewMessage(message, table) {
          if (table !== 'ai_messages') return;
          const conversation = await readAiConversationById(
            reader.queryBuilder(),
            message.conversation_id,
          ).catch(() => null);
          if (notifier === current && isOfApp(conversation, app)) handle(message);
        },
      });
      current = notifier;
      reading = markReadWhileVisible({
        list,
        openId: () => chat.getState().activeConversation?.id,
        isVisible: parts.visibility.isVisible,
        markRead: () => void chat.getState().markOpenConversationRead(),
      });
      // The person may leave the conversation before the row of the reply has synced.
      stopFollowing = chat.subscribe(({ streamedReply, markOpenConversationRead }, before) => {
        if (!streamedReply || streamedReply === before.streamedReply || !isSeen(streamedReply)) return;
        repliesReadHere.add(streamedReply.id);
        void markOpenConversationRead();
      });
      return notifier.start();
    },
    dispose,
  };
}

function addressOf(conversationId: string, app: AiChatAppName): string {
  return app === 'coding'
    ? codingConversationPath(conversationId)
    : aiAgentPath('conversation', conversationId);
}
