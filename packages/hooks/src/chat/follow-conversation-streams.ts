import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { ChatQueryBuilder, LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { StreamSource, StreamSubscription } from '@velmora/sync/local-chat-store/stream-subscription';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';
import { type EnteredConversation, enterFollowedConversation } from './enter-followed-conversation';

/** The rows of one conversation in a store. They are only synced while the conversation is followed. */
export interface ConversationStreams<Rows> {
  /** The first word of the messages in the console. */
  name: string;
  tables: readonly string[];
  /** Only one read runs at a time. */
  read(queries: ChatQueryBuilder, conversationId: string, options: ReadOptions<Rows>): Promise<Rows>;
  subscribe(database: StreamSource, conversationId: string): Promise<StreamSubscription>;
  hasRows(rows: Rows): boolean;
  /** `loading` is missing if it has not changed. */
  onRows(rows: Rows, loading?: boolean): void;
  /** Called when another conversation or none is followed. The previous rows must be removed. */
  onLeave(conversationId: string | null): void;
}

export interface ReadOptions<Rows> {
  /** Aborted when the conversation is closed. All reads until then get the same signal. */
  signal: AbortSignal;
  /** With this, a long read can return its newest rows before the rest. */
  onRecent(rows: Rows): void;
}

export interface ConversationFollow {
  /** If called before `start`, the conversation is followed after it. */
  follow(conversationId: string | null): void;
  start(opened: LocalChatReader): void;
  dispose(): void;
}

export function followConversationStreams<Rows>(
  streams: ConversationStreams<Rows>,
  timers: Pick<Timers, 'after'> = systemTimers,
): ConversationFollow & { readAgain(): void } {
  let followedId: string | null = null;
  let started: { reader: LocalChatReader; stopWatching?(): void } | null = null;
  let entered: EnteredConversation | null = null;

  const enter = () => {
    entered?.leave();
    entered =
      started && followedId ? enterFollowedConversation(streams, started.reader, followedId, timers) : null;
  };
  const readAgain = () => {
    if (entered) entered.readAgain();
    else if (started) streams.onLeave(null);
  };

  return {
    readAgain,

    follow(conversationId) {
      if (conversationId === followedId) return;
      followedId = conversationId;
      if (!started) return;
      enter();
      streams.onLeave(conversationId);
    },

    start(reader) {
      if (started) return;
      const database = reader.powerSync();
      started = { reader };
      if (database)
        started.stopWatching = watchLocalChatTables(database, {
          tables: streams.tables,
          onChange: readAgain,
        });
      enter();
    },

    dispose() {
      started?.stopWatching?.();
      started = null;
      enter();
    },
  };
}
