import {
  conversationPath,
  type ConversationTab,
} from '@velmora/core/conversation/address/conversation-address';
import { conversationsOnTab } from '@velmora/core/conversation/list/conversation-list';
import type { Message } from '@velmora/core/conversation/message';
import {
  alertedChatConversation,
  alertedThreadParent,
  newChatMessageHandling,
} from '@velmora/core/conversation/new-message-handling';
import { markConversationRead } from '@velmora/core/conversation/requests/conversation-requests';
import { hasDialogs } from '@velmora/core/web/leave/dialogs-of-page';
import {
  createNewMessageNotifier,
  type NewMessageNotifier,
} from '@velmora/sync/conversation/new-message-notifier';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { ChatParts } from '../../chat/chat-parts';
import { type MarkReadWhileVisible, markReadWhileVisible } from '../../chat/mark-read-while-visible';
import type { ConversationChatStores } from '../visit/conversation-chat-context';

export interface ConversationMessageAlerts {
  start(reader: LocalChatReader): Promise<void>;
  dispose(): void;
}

/**
 * Marks a new message as read if the person sees it, and otherwise shows a notification. This includes AI messages,
 * because the general notifications of the page are off in the conversation app.
 */
export function createConversationMessageAlerts(
  parts: ChatParts,
  { chat, list, messages, thread }: Pick<ConversationChatStores, 'chat' | 'list' | 'messages' | 'thread'>,
  currentTab: () => ConversationTab,
  openAddress: (address: string) => void,
): ConversationMessageAlerts {
  let current: NewMessageNotifier | null = null;
  let reading: MarkReadWhileVisible | null = null;

  function handle(message: Message, notifier: NewMessageNotifier): void {
    if (notifier !== current) return;
    const { markRead, alert } = newChatMessageHandling(message, {
      screenVisible: parts.visibility.isVisible(),
      openConversationId: chat.getState().activeConversation?.id,
      openThreadParentId: thread.getState().parent?.id,
    });
    if (markRead) reading?.seen(message.conversation_id, message.created_at);
    if (alert) parts.showMessageAlert(message, () => open(message));
  }

  function open(message: Message): void {
    const { conversations, status, managerFilter } = list.getState();
    const leavesDialogs = hasDialogs() && message.conversation_id !== chat.getState().activeConversation?.id;
    if (!current || leavesDialogs) {
      // If the person has left the app, selecting the conversation would mark it as read without showing it. If a
      // dialog is open, only the shell can close it, after a question if text would be lost. So in both cases the
      // address of the conversation is opened instead.
      const alerted = alertedChatConversation(conversations, message.conversation_id);
      if (alerted) openAddress(conversationPath(alerted.type, alerted.id));
      return;
    }
    const parent = alertedThreadParent(messages.getState().messages, message);
    const listed = conversationsOnTab(conversations, { tab: currentTab(), status, managerFilter });
    const conversation = alertedChatConversation(listed, message.conversation_id);
    if (!conversation) return;
    void chat.getState().selectConversation(conversation);
    if (parent) thread.getState().showThread(parent);
  }

  function dispose(): void {
    reading?.stop();
    current?.stop();
    current = null;
  }

  return {
    start(reader) {
      dispose();
      const notifier: NewMessageNotifier = createNewMessageNotifier({
        reader,
        currentUserId: parts.currentUser.id,
        onNewMessage: (message) => handle(message, notifier),
      });
      current = notifier;
      reading = markReadWhileVisible({
        list,
        openId: () => chat.getState().activeConversation?.id,
        isVisible: parts.visibility.isVisible,
        // If this fails, it is not repeated, because the conversation is marked again when it is next opened.
        markRead: (id) => void markConversationRead(parts.http, id).catch(() => {}),
      });
      return notifier.start();
    },
    dispose,
  };
}
