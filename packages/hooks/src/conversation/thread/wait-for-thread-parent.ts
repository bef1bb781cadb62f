/*
 * Waits for two things that can happen in either order: the conversation becomes the open one, and
 * its message can be read from the local tables. Changes of the table and of the chat store both
 * lead to another try, and the first result ends the wait.
 */
import type { Message } from '@velmora/core/conversation/message';
import type { Timers } from '@velmora/core/time/timers';
import { queryMessageById } from '@velmora/sync/conversation/message-reads';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

export const THREAD_OPEN_WAIT_MS = 10_000;

export interface ThreadParentWait {
  reader: LocalChatReader;
  chat: ConversationChatStore;
  personId: string;
  conversationId: string;
  messageId: string;
  timers: Pick<Timers, 'after'>;
}

/**
 * Waits until the conversation is open and the message is on the device. `parent` resolves to null if the time runs
 * out, another conversation is opened, or `end` is called.
 */
export function waitForThreadParent(wait: ThreadParentWait): {
  parent: Promise<Message | null>;
  end(): void;
} {
  const { reader, chat, personId, conversationId, messageId, timers } = wait;
  const isOpen = () => chat.getState().activeConversation?.id === conversationId;
  let finish: (parent: Message | null) => void = () => {};
  // The callback runs at once, so `finish` is the real resolver before anything below can call it.
  // Later calls have no effect.
  const found = new Promise<Message | null>((resolve) => (finish = resolve));
  const end = () => finish(null);

  const tries = followTables(reader, {
    tables: ['chat_messages'],
    errorText: '[thread] the first message was not read:',
    async read() {
      if (!isOpen()) return;
      const message = await queryMessageById(reader.queryBuilder(), messageId, personId);
      // Checked again, because another conversation may have been opened during the query.
      if (message && isOpen()) finish(message);
    },
  });
  const stops = [
    tries.stop,
    timers.after(THREAD_OPEN_WAIT_MS, end),
    chat.subscribe(({ activeConversation }) => {
      // Opening the conversation changes no table, so a new try must be asked for. While no
      // conversation is open, the wait goes on.
      if (isOpen()) tries.ask();
      else if (activeConversation) end();
    }),
  ];

  return { parent: found.finally(() => stops.forEach((stop) => stop())), end };
}
