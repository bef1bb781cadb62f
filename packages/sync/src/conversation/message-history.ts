import type { Message } from '@velmora/core/conversation/message';
import { systemTimers } from '@velmora/core/time/timers';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { mapChatMessageRow } from './chat-message-row';
import { hydrateMessages, readMessageDetails, withDetails, type MessageDetails } from './message-details';
import { messageHistoryQueries, type MessagePlace } from './message-history-queries';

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
  read(queries: ChatQueryBuilder, options?: HistoryReadOptions): Promise<Message[]>;
}

export interface HistoryReadOptions {
  /**
   * Called in a long conversation as soon as its recent messages were read. The older ones are then still those of the
   * last read, so the first read has none yet.
   */
  onRecent?(messages: Message[]): void;
  /**
   * With this, a change of older messages is not looked for at every read, because in a very long conversation that
   * takes most of a second. It must read again after this time, unless there is another read before.
   */
  readAgainAfter?(ms: number): void;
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
/** How many times as long as the search for changes of older messages the next one has to wait. */
const REST_FACTOR = 10;
const BEGINNING: MessagePlace = { createdAt: '', id: '' };

export function createMessageHistory(
  conversationId: string,
  personId: string,
  sizes = SIZES,
  now = systemTimers.now,
): MessageHistory {
  let messages: Message[] = [];
  let border = BEGINNING;
  let olderStamp: string | null = null;
  let restsUntil = 0;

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
    async read(queries, { onRecent, readAgainAfter, signal } = {}) {
      const { undated, recent } = await readRecent(queries);
      if (border === BEGINNING) return settle(undated.concat(recent));

      const held = messages.filter((message) => isOlder(message, border));
      settle(undated.concat(held, recent));
      onRecent?.(messages);

      const start = now();
      if (readAgainAfter && olderStamp !== null && start < restsUntil) {
        readAgainAfter(restsUntil - start);
        return messages;
      }
      // The stamp is read before the rows, so that after a change in between the next read loads them again.
      const [stamp, details] = await Promise.all([
        messageHistoryQueries(queries, conversationId).stampBefore(border),
        readMessageDetails(queries, conversationId, personId),
      ]);
      const older =
        stamp === olderStamp
          ? held.map((message) => withDetails(message, details))
          : await readOlder(queries, details, signal);
      olderStamp = stamp;
      restsUntil = now() + REST_FACTOR * (now() - start);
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
