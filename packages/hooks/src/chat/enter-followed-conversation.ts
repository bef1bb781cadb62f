import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { StreamSubscription } from '@velmora/sync/local-chat-store/stream-subscription';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import type { ConversationStreams } from './follow-conversation-streams';

export interface EnteredConversation {
  readAgain(): void;
  /** Unsubscribes, and ignores running reads. */
  leave(): void;
}

/**
 * Shows the rows on the device at once. Only a conversation without any rows has to wait for the network.
 *
 *     entering ── first read ──▶ subscribing ── first sync (awaited only if the read was empty) ──▶ synced
 */
export function enterFollowedConversation<Rows>(
  streams: ConversationStreams<Rows>,
  reader: LocalChatReader,
  conversationId: string,
): EnteredConversation {
  const left = new AbortController();
  const { signal } = left;
  let stage: 'entering' | 'subscribing' | 'synced' = 'entering';

  const log = (what: string, error: unknown) => console.error(`[${streams.name}] ${what} failed:`, error);
  const onRecent = (rows: Rows) => {
    if (!signal.aborted) streams.onRows(rows, false);
  };

  const reads = createOneReadAtATime(async () => {
    const stageAtStart = stage;
    let hasRows = false;
    try {
      const rows = await streams.read(reader.queryBuilder(), conversationId, { signal, onRecent });
      if (signal.aborted) return;
      hasRows = streams.hasRows(rows);
      if (hasRows || stageAtStart === 'synced') streams.onRows(rows, false);
      else streams.onRows(rows, stageAtStart === 'entering' ? true : undefined);
    } catch (error) {
      if (signal.aborted) return;
      log('read', error);
      streams.onSubscribeFailed();
    }
    if (stageAtStart !== 'entering') return;
    stage = 'subscribing';
    void subscribe({ awaitsFirstSync: !hasRows });
  });

  async function subscribe({ awaitsFirstSync }: { awaitsFirstSync: boolean }) {
    let subscription: StreamSubscription;
    try {
      const database = reader.powerSync();
      if (!database) throw new Error('The local database is not open.');
      subscription = await streams.subscribe(database, conversationId);
    } catch (error) {
      if (signal.aborted) return;
      log('subscribe', error);
      return streams.onSubscribeFailed();
    }
    if (signal.aborted) return subscription.unsubscribe();
    signal.addEventListener('abort', () => subscription.unsubscribe());
    if (!awaitsFirstSync) return;

    await subscription.waitForFirstSync().catch((error: unknown) => {
      if (!signal.aborted) log('waitForFirstSync', error);
    });
    stage = 'synced';
    reads.ask();
  }

  reads.ask();
  return {
    readAgain: reads.ask,
    leave() {
      reads.stop();
      left.abort();
    },
  };
}
