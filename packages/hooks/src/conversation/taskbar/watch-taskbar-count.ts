import { taskbarCountOf } from '@velmora/core/conversation/alerts/taskbar-count';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { readAiConversations } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readUnreadConversations } from '@velmora/sync/conversation/conversation-reads';
import {
  AI_CONVERSATION_LIST_TABLES,
  CONVERSATION_LIST_TABLES,
} from '@velmora/sync/local-chat-store/chat-tables';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';

export interface TaskbarCountWatch {
  reader: LocalChatReader;
  config: Pick<ChatConfig, 'currentUserId'>;
  /** Called with the first number, and then whenever it has changed. */
  onCount(count: number): void;
}

/** Counts the person's unread messages after each change of the chat tables. Returns the function that stops it. */
export function watchTaskbarCount({ reader, config, onCount }: TaskbarCountWatch): () => void {
  const { currentUserId = '' } = config;
  let lastCount: number | undefined;

  return followTables(reader, {
    tables: [...CONVERSATION_LIST_TABLES, ...AI_CONVERSATION_LIST_TABLES],
    errorText: '[TaskbarCount] read failed',
    async read(isStopped) {
      const queries = reader.queryBuilder();
      const lists = await Promise.all([
        readUnreadConversations(queries, currentUserId),
        readAiConversations(queries, currentUserId),
      ]);
      const count = taskbarCountOf(lists.flat());
      if (isStopped() || count === lastCount) return;
      lastCount = count;
      onCount(count);
    },
  }).stop;
}
