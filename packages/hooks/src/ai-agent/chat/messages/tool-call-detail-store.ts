import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import { type ToolCallAddress, toolCallDetailKey } from '@velmora/core/ai-agent/reply/tool-call-address';
import { readToolCallDetail } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ToolCallReading } from '../../../conversation/use-tool-call-detail';
import type { AiChatParts } from '../ai-chat-parts';
import type { RetryableReader } from '../visit/read-retries';

export interface ToolCallDetailState extends RetryableReader {
  /** The keys come from `toolCallDetailKey`. */
  entries: Readonly<Record<string, ToolCallReading>>;
  /** Tells the store that a line shows the call. The returned function tells it that the line is closed. */
  open(address: ToolCallAddress): () => void;
}

export type ToolCallDetailStore = StoreApi<ToolCallDetailState>;

/** Reads each saved tool call once for each visit. A failed read is only repeated by `createReadRetries`. */
export function createToolCallDetailStore({
  http,
  connectivity,
}: Pick<AiChatParts, 'http' | 'connectivity'>): ToolCallDetailStore {
  const openLines = new Set<{ address: ToolCallAddress }>();

  return createStore<ToolCallDetailState>()((set, get) => {
    const stateOf = (address: ToolCallAddress) => get().entries[toolCallDetailKey(address)]?.state;
    const isUnread = ({ address }: { address: ToolCallAddress }) =>
      stateOf(address) === 'failed' || stateOf(address) === NEEDS_CONNECTION;

    const send = async (address: ToolCallAddress) => {
      const put = (entry: ToolCallReading) =>
        set({ entries: { ...get().entries, [toolCallDetailKey(address)]: entry } });
      if (!connectivity.isOnline()) return put({ state: NEEDS_CONNECTION });
      put({ state: 'loading' });
      const detail = await readToolCallDetail(
        http,
        address.conversationId,
        address.messageId,
        address.position,
      );
      put(detail ? { state: 'ready', detail } : { state: 'failed' });
    };

    return {
      entries: {},

      open(address) {
        const line = { address };
        openLines.add(line);
        const state = stateOf(address);
        if (state === undefined || state === NEEDS_CONNECTION) void send(address);
        // `createReadRetries` only checks a store when it changes, so this makes it notice the failed read.
        else if (state === 'failed') set({});
        return () => void openLines.delete(line);
      },

      async retryRead() {
        // `send` marks the call as loading, so a second line with the same call does not request it again.
        await Promise.all([...openLines].flatMap((line) => (isUnread(line) ? [send(line.address)] : [])));
      },

      needsRetry: () => [...openLines].some(isUnread),
    };
  });
}
