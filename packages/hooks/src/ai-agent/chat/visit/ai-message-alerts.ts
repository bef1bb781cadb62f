import { aiAgentPath } from '@velmora/core/ai-agent/ai-agent-address';
import { type AiChatAppName, isOfApp } from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  alertedConversation,
  newAiMessageHandling,
} from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { codingConversationPath } from '@velmora/core/coding/coding-address';
import type { Message } from '@velmora/core/conversation/message';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import {
  createNewMessageNotifier,
  type NewMessageNotifier,
} from '@velmora/sync/conversation/new-message-notifier';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatEnvironment } from '../ai-chat-environment';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';

export interface AiMessageAlerts {
  /** Resolves once new messages are watched. */
  start(reader: LocalChatReader): Promise<void>;
  dispose(): void;
}

/** Alerts the new messages of one app's AI Conversations. All other messages are left to the page's alerts. */
export function createAiMessageAlerts(
  environment: AiChatEnvironment,
  chat: AiChatStore,
  list: AiConversationListStore,
  app: AiChatAppName = 'ai-agent',
): AiMessageAlerts {
  let current: NewMessageNotifier | null = null;
  let stopFollowingTheCount = () => {};
  /** A message and its conversation's count both ask for the read mark. One request is enough. */
  let lastMarked: string | null = null;

  const markRead = (conversationId: string, messageTime: string | null | undefined) => {
    const mark = `${conversationId} ${messageTime}`;
    if (mark === lastMarked) return;
    lastMarked = mark;
    void chat.getState().markOpenConversationRead();
  };

  // The notifier misses messages that first fill an empty table, and one that syncs a minute after a newer one. The unread
  // count rises for these too.
  const followTheCount = () =>
    list.subscribe((now, before) => {
      const openId = chat.getState().activeConversation?.id;
      const [row, rowBefore] = [now, before].map(({ conversations }) =>
        conversations.find(({ id }) => id === openId),
      );
      if (
        row &&
        (row.unread_count ?? 0) > (rowBefore?.unread_count ?? 0) &&
        environment.visibility.isVisible()
      )
        markRead(row.id, row.last_message_at);
    });

  const open = (conversationId: string) => {
    // An alert outlasts the visit. Selecting its conversation then would mark it read without showing it.
    if (!current) return environment.openAddress?.(addressOf(conversationId, app));
    const { conversations, status } = list.getState();
    void chat.getState().selectConversation(alertedConversation(conversations, status, conversationId));
  };

  const handle = (message: Message) => {
    const { activeConversation } = chat.getState();
    const handling = newAiMessageHandling(message, {
      screenVisible: environment.visibility.isVisible(),
      openConversationId: activeConversation?.id ?? null,
    });
    if (handling === 'mark-read') markRead(message.conversation_id, message.created_at);
    else environment.showMessageAlert(message, () => open(message.conversation_id));
  };

  const dispose = () => {
    stopFollowingTheCount();
    current?.stop();
    current = null;
  };

  return {
    start(reader) {
      dispose();
      const notifier = createNewMessageNotifier({
        reader,
        currentUserId: environment.currentUser.id,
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
      stopFollowingTheCount = followTheCount();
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
