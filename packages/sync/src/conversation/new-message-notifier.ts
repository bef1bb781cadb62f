import { isAwaitingAttachments } from '@velmora/core/conversation/alerts/attachment-hold';
import type { Message } from '@velmora/core/conversation/message';
import type { Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { hasSyncedOnce, onFirstSync } from '../local-chat-store/first-sync';
import { watchLocalChatTables } from '../local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import {
  aiMessageTable,
  chatMessageTable,
  lastMessageTable,
  MESSAGE_TABLES,
  type MessageTableName,
  type WatchedMessageTable,
} from './watched-message-tables';

export interface NewMessageNotifier {
  /** Settles when the tables are being watched. Messages that are already on the device are never reported. */
  start(): Promise<void>;
  /** Stops permanently. A running check still reports what it has already read. */
  stop(): void;
}

export interface NewMessageNotifierParts {
  reader: LocalChatReader;
  currentUserId: string;
  onNewMessage(message: Message, table: MessageTableName): void | Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

/**
 * The ids of the AI replies that the person has read while they streamed. Their rows sync later, perhaps after the person
 * has left the conversation, and are then not reported as new.
 */
export const repliesReadHere = new Set<string>();

/**
 * Reports the unread messages that others send, in any conversation, one after another and oldest first. Those of
 * blocked people are left out. What is not later than the newest message on the device is history: when a person is
 * added to a group, all of its messages arrive at once.
 */
export function createNewMessageNotifier(parts: NewMessageNotifierParts): NewMessageNotifier {
  const { reader, currentUserId, onNewMessage, timers } = parts;
  const tables = [
    chatMessageTable(reader, currentUserId, (message) => onNewMessage(message, 'chat_messages'), timers),
    aiMessageTable(reader, currentUserId),
    lastMessageTable(reader, currentUserId),
  ];
  /** For each table, the latest `created_at` that was read. */
  const cursors = new Map<WatchedMessageTable, string>();
  let stopWatching = () => {};
  let stopped = false;

  async function moveToNewest(table: WatchedMessageTable) {
    const newest = await table.newestTime();
    if (newest) cursors.set(table, newest);
  }

  async function arrivalsIn(table: WatchedMessageTable) {
    const cursor = cursors.get(table);
    if (cursor) return (await table.messagesAfter(cursor)).map((message) => ({ message, table }));
    // The first rows in an empty table are history, and not new messages.
    await moveToNewest(table);
    return [];
  }

  async function check() {
    // The first sync brings everything that was ever written, in any order.
    if (!hasSyncedOnce(reader.powerSync())) return cursors.clear();
    for (const table of tables) await table.hold?.recheck();
    const arrivals = (await Promise.all(tables.map(arrivalsIn))).flat();
    for (const { message, table } of arrivals.sort(oldestFirst)) {
      if (table.hold && isAwaitingAttachments(message)) table.hold.add(message);
      else if (!repliesReadHere.has(message.id)) await onNewMessage(message, table.name);
      cursors.set(table, message.created_at);
    }
  }

  // The cursor does not pass a message that could not be reported, so the next change reports it again.
  const checks = createOneReadAtATime(() => check().catch(() => {}));

  return {
    async start() {
      for (const table of tables) await moveToNewest(table);
      const database = reader.powerSync();
      if (stopped || !database) return;
      const watched = { tables: MESSAGE_TABLES, onChange: checks.ask };
      const stopWatchingTables = watchLocalChatTables(database, watched, timers);
      const stopAwaitingSync = onFirstSync(database, checks.ask);
      stopWatching = () => {
        stopWatchingTables();
        stopAwaitingSync();
      };
      // Rows may have arrived after the cursors were set and before the watch began.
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
