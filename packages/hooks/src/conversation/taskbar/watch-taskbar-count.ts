import { taskbarCountOf } from '@velmora/core/conversation/alerts/taskbar-count';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { readAiConversations } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readUnreadConversations } from '@velmora/sync/conversation/conversation-reads';
import {
  AI_CONVERSATION_LIST_TABLES,
  CONVERSATION_LIST_TABLES,
} from '@velmora/sync/local-chat-store/chat-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { readDuringVisit } from '../visit/visit-store';

/** The lists on the screen are read before the count, which takes long in a large workspace. */
const COUNT_AFTER_MS = 500;

export interface TaskbarCountWatch {
  reader: LocalChatReader;
  config: Pick<ChatConfig, 'currentUserId'>;
  /** Called with the first number, and then whenever it has changed. */
  onCount(count: number): void;
}

/**
 * Counts the person's unread messages after each change of the chat tables. Returns the function that stops it. Each
 * kind of chat is only read again when one of that kind has changed.
 */
export function watchTaskbarCount({ reader, config, onCount }: TaskbarCountWatch): () => void {
  const { currentUserId = '' } = config;
  const counts: (number | undefined)[] = [undefined, undefined];
  let lastCount: number | undefined;

  const lists = [
    { tables: CONVERSATION_LIST_TABLES, readList: readUnreadConversations },
    { tables: AI_CONVERSATION_LIST_TABLES, readList: readAiConversations },
  ].map(({ tables, readList }, kind) =>
    readDuringVisit(
      tables,
      async (opened) => {
        counts[kind] = taskbarCountOf(await readList(opened.queryBuilder(), currentUserId));
        const [chats, aiChats] = counts;
        if (isStopped || chats === undefined || aiChats === undefined || chats + aiChats === lastCount)
          return;
        lastCount = chats + aiChats;
        onCount(lastCount);
      },
      { waitMs: COUNT_AFTER_MS },
    ),
  );
  let isStopped = false;
  for (const list of lists) list.start(reader);
  return () => {
    isStopped = true;
    for (const list of lists) list.dispose();
  };
}
