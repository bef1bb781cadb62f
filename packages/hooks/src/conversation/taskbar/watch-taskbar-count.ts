import { taskbarCountOf } from '@velmora/core/conversation/alerts/taskbar-count';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { readAiConversations } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readConversations } from '@velmora/sync/conversation/conversation-reads';
import {
  AI_CONVERSATION_LIST_TABLES,
  CONVERSATION_LIST_TABLES,
} from '@velmora/sync/local-chat-store/chat-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/sync/local-workspace-store/one-read-at-a-time';

export interface TaskbarCountWatch {
  reader: LocalChatReader;
  config: Pick<ChatConfig, 'currentUserId'>;
  /** Called with the first count, and then only when it has changed. */
  onCount(count: number): void;
}

/** Counts the person's unread messages after each change of the chat tables. Returns the function that ends it. */
export function watchTaskbarCount({ reader, config, onCount }: TaskbarCountWatch): () => void {
  const { currentUserId = '' } = config;
  let lastCount: number | undefined;

  const reads = createOneReadAtATime(async (isStopped) => {
    try {
      const queries = reader.queryBuilder();
      const lists = await Promise.all([
        readConversations(queries, currentUserId),
        readAiConversations(queries, currentUserId),
      ]);
      const count = taskbarCountOf(lists.flat());
      if (isStopped() || count === lastCount) return;
      lastCount = count;
      onCount(count);
    } catch (error) {
      console.warn('[TaskbarCount] read failed', error);
    }
  });

  const database = reader.powerSync();
  const tables = [...CONVERSATION_LIST_TABLES, ...AI_CONVERSATION_LIST_TABLES];
  const stopWatching = database && watchLocalChatTables(database, { tables, onChange: reads.ask });
  reads.ask();

  return () => {
    reads.stop();
    stopWatching?.();
  };
}
