import type { Message } from '@velmora/core/conversation/message';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { mapChatMessageRow } from './chat-message-row';
import { hydrateMessages, readMessageDetails, withDetails, type MessageDetails } from './message-details';
import { messageHistoryQueries, type MessagePlace } from './message-history-queries';

/**
 * The top-level messages of one open conversation, read so that its length hardly counts.
 *
 *     [ older: read again only when their stamp changes ] border [ recent: read every time, and first ]
 *
 * A message that did not change keeps its object, and a read that changed nothing returns the same list.
 */
export interface MessageHistory {
  /** Returns every message, oldest first. The caller runs one read at a time. */
  read(queries: ChatQueryBuilder, options?: HistoryReadOptions): Promise<Message[]>;
}

export interface HistoryReadOptions {
  /**
   * Called early in a long conversation, when the recent messages have been read and the older ones are
   * still as the last read left them. In the first read there are no older ones yet.
   */
  onRecent?(messages: Message[]): void;
  /** Ends the read before its next page, by rejecting. For when the conversation was closed. */
  signal?: AbortSignal;
}

export interface HistorySizes {
  /** How many messages are recent just after the border was set. */
  recent: number;
  /** The border is set anew once this many are recent. */
  mostRecent: number;
  /** Older rows come in pages, so that other reads and the screen get their turn in between. */
  page: number;
}

const SIZES: HistorySizes = { recent: 100, mostRecent: 300, page: 1000 };
const BEGINNING: MessagePlace = { createdAt: '', id: '' };

export function createMessageHistory(
  conversationId: string,
  personId: string,
  sizes = SIZES,
): MessageHistory {
  let messages: Message[] = [];
  let border = BEGINNING;
  let olderStamp: string | null = null;

  const settle = (next: Message[]) => {
    if (next.length !== messages.length || next.some((message, index) => message !== messages[index])) {
      messages = next;
    }
    return messages;
  };

  const readRecent = async (queries: ChatQueryBuilder) => {
    const history = messageHistoryQueries(queries, conversationId);
    const most = border === BEGINNING ? sizes.recent : sizes.mostRecent;
    const [dated, undated] = await Promise.all([history.since(border, most + 1), history.undated()]);
    if (dated.length > most) {
      dated.length = sizes.recent;
      border = dated.at(-1)!;
      olderStamp = null;
    }
    const read = await hydrateMessages(queries, conversationId, [...dated, ...undated].reverse(), personId);
    const kept = read.map(keepingObjectsOf(messages.filter((message) => !isOlder(message, border))));
    return { undated: kept.slice(0, undated.length), recent: kept.slice(undated.length) };
  };

  const readOlder = async (queries: ChatQueryBuilder, details: MessageDetails, signal?: AbortSignal) => {
    const history = messageHistoryQueries(queries, conversationId);
    const keep = keepingObjectsOf(messages);
    const older: Message[] = [];
    for (let place: MessagePlace | undefined = border; place;) {
      signal?.throwIfAborted();
      const rows = await history.before(place, sizes.page);
      for (const row of rows) older.push(keep(withDetails(mapChatMessageRow(row), details)));
      place = rows.at(sizes.page - 1);
    }
    return older.reverse();
  };

  return {
    async read(queries, { onRecent, signal } = {}) {
      const { undated, recent } = await readRecent(queries);
      if (border === BEGINNING) return settle(undated.concat(recent));

      const held = messages.filter((message) => isOlder(message, border));
      settle(undated.concat(held, recent));
      onRecent?.(messages);

      // The stamp is taken before the rows, so a change in between makes the next read take them again.
      const [stamp, details] = await Promise.all([
        messageHistoryQueries(queries, conversationId).stampBefore(border),
        readMessageDetails(queries, conversationId, personId),
      ]);
      const older =
        stamp === olderStamp
          ? held.map((message) => withDetails(message, details))
          : await readOlder(queries, details, signal);
      olderStamp = stamp;
      return settle(undated.concat(older, recent));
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
