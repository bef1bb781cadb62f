/*
 * Builds the stores of a visit around the chat store of the page, and starts and stops them
 * together. On start, the reader goes to the chat store first and then to the stores that read
 * from it, the follows are set up, and the addressed conversation is entered last. On dispose, the
 * chat store keeps running and only drops its pending opens.
 */
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { ChatParts } from '../../chat/chat-parts';
import { createPersonBlockStore } from '../blocks/person-block-store';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import { createManagerUsersStore } from '../customer/manager-users-store';
import { enterConversationChat, type ConversationEntry } from '../flows/open-addressed-conversation';
import { createScheduledMessageStore } from '../scheduled/scheduled-message-store';
import { createThreadStore } from '../thread/thread-store';
import type { ConversationVisitStores } from './conversation-chat-context';
import { createConversationListStore } from './conversation-list-store';
import { createConversationMessageStore } from './conversation-message-store';
import { followListedRow } from './follow-listed-row';

/** One visit of the conversation app. It can be started again after `dispose`. */
export interface ConversationChatSession {
  stores: ConversationVisitStores;
  start(reader: LocalChatReader, conversationId: string | null): Promise<ConversationEntry>;
  /** Does not stop the chat store of the page. */
  dispose(): void;
}

export function createConversationChatSession(
  parts: ChatParts,
  chat: ConversationChatStore,
): ConversationChatSession {
  const stores = {
    list: createConversationListStore({ currentUserId: parts.currentUser.id }),
    managerUsers: createManagerUsersStore(parts),
    messages: createConversationMessageStore(parts, chat),
    thread: createThreadStore(parts, chat),
    scheduled: createScheduledMessageStore(parts),
    blocks: createPersonBlockStore(parts),
  };
  // The store of the manager users is not among these, so neither start nor dispose touches it.
  const reading = [stores.list, stores.messages, stores.thread, stores.scheduled, stores.blocks];
  const stopFollows: (() => void)[] = [];
  // The list is emptied before the functions run, so each of them is called once even if start and
  // dispose follow one another.
  const stopFollowing = () => stopFollows.splice(0).forEach((stop) => stop());

  // A conversation that was opened offline is marked as read when the connection returns.
  const markOnceOnline = () => {
    // While the page is hidden nobody sees the messages, so they stay unread.
    if (parts.visibility.isVisible()) void chat.getState().markOpenConversationRead();
  };

  return {
    stores,
    start(reader, conversationId) {
      chat.getState().start(reader);
      for (const store of reading) store.getState().start(reader);
      // A second start without dispose would otherwise leave the earlier follows running beside
      // the new ones.
      stopFollowing();
      stopFollows.push(
        followListedRow(chat, stores.list, () => stores.thread.getState().closeThread()),
        watchBackOnline(parts.connectivity, markOnceOnline),
      );
      // Comes after the follows, so that a change of the list during the entry is already noticed.
      return enterConversationChat(parts, chat, conversationId);
    },
    dispose() {
      for (const store of reading) store.getState().dispose();
      stopFollowing();
      chat.getState().dropPendingOpens();
    },
  };
}
