import { logError } from '@velmora/core/http/log-error';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import type { Timers } from '@velmora/core/time/timers';
import type { ConversationStreams } from './follow-conversation-streams';

export interface EnteredConversation {
  readAgain(): void;
  /** Unsubscribes, and ignores running reads. */
  leave(): void;
}

/**
 * Shows the rows on the device at once. Only a conversation without any rows has to wait for the network. What fails is
 * repeated, for example while the disk is full. Until then, the conversation is loading and not empty.
 *
 *     entering ── first read ──▶ subscribing ── first sync (awaited only if the read was empty) ──▶ synced
 */
export function enterFollowedConversation<Rows>(
  streams: ConversationStreams<Rows>,
  reader: LocalChatReader,
  conversationId: string,
  timers: Pick<Timers, 'after'>,
): EnteredConversation {
  const left = new AbortController();
  const { signal } = left;
  let stage: 'entering' | 'subscribing' | 'synced' = 'entering';

  let failures = 0;
  let cancelRead = () => {};

  const log = (what: string, error: unknown) => logError(`[${streams.name}] ${what} failed:`, error);
  const onRecent = (rows: Rows) => {
    if (!signal.aborted) streams.onRows(rows, false);
  };
  function later(work: () => void): () => void {
    const cancel = timers.after(doublingWaitMs(++failures), work);
    signal.addEventListener('abort', cancel);
    return cancel;
  }

  const reads = createOneReadAtATime(async () => {
    cancelRead();
    const stageAtStart = stage;
    let rows: Rows;
    try {
      rows = await streams.read(reader.queryBuilder(), conversationId, { signal, onRecent });
    } catch (error) {
      if (signal.aborted) return;
      log('read', error);
      cancelRead = later(reads.ask);
      return;
    }
    if (signal.aborted) return;
    failures = 0;
    const hasRows = streams.hasRows(rows);
    if (hasRows || stageAtStart === 'synced') streams.onRows(rows, false);
    else streams.onRows(rows, stageAtStart === 'entering' ? true : undefined);
    if (stageAtStart !== 'entering') return;
    stage = 'subscribing';
    void subscribe({ awaitsFirstSync: !hasRows });
  });

  async function subscribe({ awaitsFirstSync }: { awaitsFirstSync: boolean }): Promise<void> {
    try {
      const database = reader.powerSync();
      if (!database) throw new Error('The local database is not open.');
      const subscription = await streams.subscribe(database, conversationId);
      if (signal.aborted) return subscription.unsubscribe();
      signal.addEventListener('abort', () => subscription.unsubscribe());
      if (!awaitsFirstSync) return;
      await subscription.waitForFirstSync();
    } catch (error) {
      if (signal.aborted) return;
      log('subscribe', error);
      later(() => void subscribe({ awaitsFirstSync }));
      return;
    }
    stage = 'synced';
    reads.ask();
  }

  reads.ask();
  return {
    readAgain: reads.ask,
    leave() {
      reads.stop();
      cancelRead();
      left.abort();
    },
  };
}
