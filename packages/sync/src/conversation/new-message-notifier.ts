import { isAwaitingAttachments } from '@velmora/core/conversation/alerts/attachment-hold';
import type { Message } from '@velmora/core/conversation/message';
import type { Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { watchLocalChatTables } from '../local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import {
  aiMessageTable,
  chatMessageTable,
  lastMessageTable,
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

/** The position up to which a table has been read. */
interface ReadMark {
  /** The latest `created_at`, or null if the table has always been empty. */
  newest: string | null;
  /** The ids of the messages from shortly before that time that were already handled. */
  recentIds: Set<string>;
}

/**
 * A message may be synced after one that was sent later, so the messages of the last minute are identified by their
 * ids. Older ones are history: when a person is added to a group, all of its messages arrive at once.
 */
const LATEST_ARRIVAL_MS = 60_000;

/** Reports each message that others send, in any conversation, one after another and oldest first. */
export function createNewMessageNotifier(parts: NewMessageNotifierParts): NewMessageNotifier {
  const { reader, currentUserId, onNewMessage, timers } = parts;
  const tables = [
    chatMessageTable(reader, currentUserId, (message) => onNewMessage(message, 'chat_messages'), timers),
    aiMessageTable(reader, currentUserId),
    lastMessageTable(reader, currentUserId),
  ];
  const marks = new Map<WatchedMessageTable, ReadMark>();
  let stopWatching = () => {};
  let stopped = false;

  /** Treats everything that is in the table now as history. */
  async function markAsRead(table: WatchedMessageTable) {
    const newest = await table.newestTime();
    const recent = newest ? await table.messagesAfter(shortlyBefore(newest)) : [];
    const history = recent.filter((message) => message.created_at <= newest!);
    marks.set(table, { newest, recentIds: new Set(history.map(({ id }) => id)) });
  }

  async function arrivalsIn(table: WatchedMessageTable) {
    const mark = marks.get(table);
    if (!mark?.newest) {
      // The first rows in an empty table are history, and not new messages.
      await markAsRead(table);
      return [];
    }
    const recent = await table.messagesAfter(shortlyBefore(mark.newest), mark.recentIds);
    const arrivals = recent.filter(({ id }) => !mark.recentIds.has(id));
    mark.recentIds = new Set(recent.map(({ id }) => id).filter((id) => mark.recentIds.has(id)));
    return arrivals.map((message) => ({ message, table, mark }));
  }

  async function check() {
    for (const table of tables) await table.hold?.recheck();
    const arrivals = (await Promise.all(tables.map(arrivalsIn))).flat();
    for (const { message, table, mark } of arrivals.sort(oldestFirst)) {
      if (table.hold && isAwaitingAttachments(message)) table.hold.add(message);
      else if (!repliesReadHere.has(message.id)) await onNewMessage(message, table.name);
      mark.recentIds.add(message.id);
      if (message.created_at > mark.newest!) mark.newest = message.created_at;
    }
  }

  // A message that could not be reported is not marked as read, so the next change reports it again.
  const checks = createOneReadAtATime(() => check().catch(() => {}));

  return {
    async start() {
      for (const table of tables) await markAsRead(table);
      const database = reader.powerSync();
      if (stopped || !database) return;
      const watched = { tables: tables.map(({ name }) => name), onChange: checks.ask };
      stopWatching = watchLocalChatTables(database, watched, timers);
      // Rows may have arrived after the position was read and before the watch began.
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

/** Returns an earlier time in the same text format, because the database compares times as texts. */
function shortlyBefore(time: string): string {
  return time.replace(/^(\d{4}-\d\d-\d\d)(.)(\d\d:\d\d:\d\d)/, (whole, date, between, clock) => {
    const sent = Date.parse(`${date}T${clock}Z`);
    if (Number.isNaN(sent)) return whole;
    return new Date(sent - LATEST_ARRIVAL_MS).toISOString().slice(0, 19).replace('T', between);
  });
}

function oldestFirst({ message: a }: { message: Message }, { message: b }: { message: Message }): number {
  return Number(a.created_at > b.created_at) - Number(a.created_at < b.created_at);
}
