import { isAwaitingAttachments } from '@velmora/core/conversation/alerts/attachment-hold';
import type { Message } from '@velmora/core/conversation/message';
import type { Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { watchLocalChatTables } from '../local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/core/one-read-at-a-time';
import {
  aiMessageTable,
  chatMessageTable,
  type MessageTableName,
  type WatchedMessageTable,
} from './watched-message-tables';

export interface NewMessageNotifier {
  /** Settles once the tables are watched. Messages that the device already holds are never handed over. */
  start(): Promise<void>;
  /** For good. A check that is under way still hands over what it had read. */
  stop(): void;
}

export interface NewMessageNotifierParts {
  reader: LocalChatReader;
  currentUserId: string;
  onNewMessage(message: Message, table: MessageTableName): void | Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

/** Hands over each message that others send, in any conversation, one after another and oldest first. */
export function createNewMessageNotifier(parts: NewMessageNotifierParts): NewMessageNotifier {
  const { reader, currentUserId, onNewMessage, timers } = parts;
  const tables = [
    chatMessageTable(reader, currentUserId, (message) => onNewMessage(message, 'chat_messages'), timers),
    aiMessageTable(reader, currentUserId),
  ];
  /** The `created_at` that each table has been read up to. */
  const cursors = new Map<WatchedMessageTable, string | null>();
  let stopWatching = () => {};
  let stopped = false;

  async function arrivalsIn(table: WatchedMessageTable) {
    const cursor = cursors.get(table);
    if (cursor) return (await table.messagesAfter(cursor)).map((message) => ({ message, table }));
    // The rows that first fill an empty table are history, not news.
    cursors.set(table, await table.newestTime());
    return [];
  }

  async function check() {
    for (const table of tables) await table.hold?.recheck();
    const arrivals = (await Promise.all(tables.map(arrivalsIn))).flat();
    for (const { message, table } of arrivals.sort(oldestFirst)) {
      if (table.hold && isAwaitingAttachments(message)) table.hold.add(message);
      else await onNewMessage(message, table.name);
      cursors.set(table, message.created_at);
    }
  }

  // A failed check leaves the cursors where they were, so the next change picks its messages up again.
  const checks = createOneReadAtATime(() => check().catch(() => {}));

  return {
    async start() {
      for (const table of tables) cursors.set(table, await table.newestTime());
      const database = reader.powerSync();
      if (stopped || !database) return;
      const watched = { tables: tables.map(({ name }) => name), onChange: checks.ask };
      stopWatching = watchLocalChatTables(database, watched, timers);
      // Rows may have landed between the reading of the cursors and the watch.
      checks.ask();
    },

    stop() {
      stopped = true;
      checks.stop();
      for (const table of tables) table.hold?.clear();
      stopWatching();
    },
  };
}

function oldestFirst({ message: a }: { message: Message }, { message: b }: { message: Message }): number {
  return Number(a.created_at > b.created_at) - Number(a.created_at < b.created_at);
}
