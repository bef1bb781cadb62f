import type { ChatQueryBuilder, LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { StreamSource, StreamSubscription } from '@velmora/sync/local-chat-store/stream-subscription';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';
import { type EnteredConversation, enterFollowedConversation } from './enter-followed-conversation';

/** The rows that a store shows of one conversation, which only sync while that conversation is followed. */
export interface ConversationStreams<Rows> {
  /** Begins each console line. */
  name: string;
  tables: readonly string[];
  /** Only one read runs at a time. */
  read(queries: ChatQueryBuilder, conversationId: string, options: ReadOptions<Rows>): Promise<Rows>;
  subscribe(database: StreamSource, conversationId: string): Promise<StreamSubscription>;
  hasRows(rows: Rows): boolean;
  /** `loading` is left out when the read says nothing about it. */
  onRows(rows: Rows, loading?: boolean): void;
  /** Another conversation is followed from now on, or none. Drop the rows held so far. */
  onLeave(conversationId: string | null): void;
  /** No rows are on their way. It is also called when a read fails. */
  onSubscribeFailed(): void;
}

export interface ReadOptions<Rows> {
  /** Aborts when the conversation is left. All reads of one opening get the same signal. */
  signal: AbortSignal;
  /** Lets a long read hand over its newest rows before it has the rest. */
  onRecent(rows: Rows): void;
}

export interface ConversationFollow {
  /** Before `start` the conversation is only remembered. */
  follow(conversationId: string | null): void;
  start(opened: LocalChatReader): void;
  dispose(): void;
}

export function followConversationStreams<Rows>(
  streams: ConversationStreams<Rows>,
): ConversationFollow & { readAgain(): void } {
  let followedId: string | null = null;
  let started: { reader: LocalChatReader; stopWatching?(): void } | null = null;
  let entered: EnteredConversation | null = null;

  const enter = () => {
    entered?.leave();
    entered = started && followedId ? enterFollowedConversation(streams, started.reader, followedId) : null;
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
