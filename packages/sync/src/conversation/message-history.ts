import type { Message } from '@velmora/core/conversation/message';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { isSameList } from '@velmora/core/value/is-same-list';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { mapChatMessageRow, type ChatMessageRow } from './chat-message-row';
import { readMessageDetails, withDetails, type MessageDetails } from './message-details';
import { messageHistoryQueries, type MessagePlace, type MessageTable } from './message-history-queries';

/** Where the messages of a history are stored, and what belongs to them. */
export interface MessageKind {
  table: MessageTable;
  mapRow(row: Omit<ChatMessageRow, 'parentId'>): Message;
  /** Missing if a message needs no other rows. */
  readDetails?(
    queries: ChatQueryBuilder,
    conversationId: string,
    messageIds?: readonly string[],
  ): Promise<MessageDetails>;
}

export const chatMessagesFor = (personId: string): MessageKind => ({
  table: 'chatMessages',
  mapRow: (row) => mapChatMessageRow({ ...row, parentId: null }),
  readDetails: (queries, conversationId, messageIds) =>
    readMessageDetails(queries, conversationId, personId, messageIds),
});

/**
 * Reads the top-level messages of one open conversation. The time for a read hardly depends on the conversation's
 * length.
 *
 * [ older: read again only when their stamp changes ] border [ recent: read every time, and first ]
 *
 * Unchanged messages keep their objects, and if nothing has changed, the same list is returned.
 */
export interface MessageHistory {
  /** Returns all messages, oldest first. The caller must not run two reads at the same time. */
  read(queries: ChatQueryBuilder, options?: HistoryReadOptions): Promise<readonly Message[]>;
}

export interface HistoryReadOptions {
  /**
   * Called in a long conversation as soon as its recent messages were read. The older ones are then still those of the
   * last read, so the first read has none yet.
   */
  onRecent?(messages: readonly Message[]): void;
  /** Aborts the read before its next page, for example because the conversation was closed. The read then rejects. */
  signal?: AbortSignal;
}

export interface HistorySizes {
  /** The number of recent messages directly after the border was set. */
  recent: number;
  /** When there are more recent messages than this, the border is set again. */
  mostRecent: number;
  /** Older rows are read in pages, so that other reads and the screen do not have to wait. */
  page: number;
}

const SIZES: HistorySizes = { recent: 100, mostRecent: 300, page: 1000 };
const BEGINNING: MessagePlace = { createdAt: '', id: '' };

export function createMessageHistory(
  conversationId: string,
  { table, mapRow, readDetails }: MessageKind,
  sizes = SIZES,
): MessageHistory {
  const historyIn = (queries: ChatQueryBuilder) => messageHistoryQueries(queries, table, conversationId);
  const detailed = (message: Message, details?: MessageDetails) =>
    details ? withDetails(message, details) : message;

  /** Those without a time first, then the older ones, then the recent ones. */
  let messages: readonly Message[] = [];
  let undatedCount = 0;
  let border = BEGINNING;
  let olderStamp: string | null = null;
  let olderDetails: unknown = null;

  const settle = (undated: Message[], older: readonly Message[], recent: Message[]) => {
    undatedCount = undated.length;
    const next = [...undated, ...older, ...recent];
    if (!isSameList(next, messages)) messages = next;
    return messages;
  };
  const recentStart = () =>
    Math.max(undatedCount, messages.findLastIndex((message) => isOlder(message, border)) + 1);

  const readRecent = async (queries: ChatQueryBuilder) => {
    const history = historyIn(queries);
    const most = border === BEGINNING ? sizes.recent : sizes.mostRecent;
    const [dated, undated] = await Promise.all([history.since(border, most + 1), history.undated()]);
    if (dated.length > most) {
      dated.length = sizes.recent;
      border = dated.at(-1)!;
      olderStamp = null;
    }
    const rows = [...dated, ...undated].reverse();
    const ids = rows.map(({ id }) => id);
    const details = rows.length > 0 ? await readDetails?.(queries, conversationId, ids) : undefined;
    const read = rows.map((row) => detailed(mapRow(row), details));
    const known = [...messages.slice(0, undatedCount), ...messages.slice(recentStart())];
    const kept = read.map(keepingObjectsOf(known));
    return { undated: kept.slice(0, undated.length), recent: kept.slice(undated.length) };
  };

  const readOlder = async (queries: ChatQueryBuilder, details?: MessageDetails, signal?: AbortSignal) => {
    const history = historyIn(queries);
    const keep = keepingObjectsOf(messages);
    const older: Message[] = [];
    for (let place: MessagePlace | undefined = border; place;) {
      signal?.throwIfAborted();
      const rows = await history.before(place, sizes.page);
      for (const row of rows) older.push(keep(detailed(mapRow(row), details)));
      place = rows.at(sizes.page - 1);
    }
    return older.reverse();
  };

  return {
    async read(queries, { onRecent, signal } = {}) {
      const { undated, recent } = await readRecent(queries);
      if (border === BEGINNING) return settle(undated, [], recent);

      const held = messages.slice(undatedCount, recentStart());
      onRecent?.(settle(undated, held, recent));

      // The stamp is read before the rows, so that after a change in between the next read loads them again.
      const [stamp, details] = await Promise.all([
        historyIn(queries).stampBefore(border),
        readDetails?.(queries, conversationId),
      ]);
      const detailRows = Object.values(details ?? {}).map((rows: ReadonlyMap<string, unknown>) => [...rows]);
      const hasSameDetails = holdsSameData(detailRows, olderDetails);
      let older = held;
      if (stamp !== olderStamp) older = await readOlder(queries, details, signal);
      else if (!hasSameDetails) older = held.map((message) => detailed(message, details));
      olderStamp = stamp;
      olderDetails = detailRows;
      return settle(undated, older, recent);
    },
  };
}

function isOlder({ created_at: time, id }: Message, border: MessagePlace): boolean {
  return time !== '' && (time < border.createdAt || (time === border.createdAt && id < border.id));
}

function keepingObjectsOf(known: readonly Message[]): (message: Message) => Message {
  const byId = new Map(known.map((message) => [message.id, message]));
  return (message) => {
    const kept = byId.get(message.id);
    return kept && holdsSameData(kept, message) ? kept : message;
  };
}
