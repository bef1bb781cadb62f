import type { ToolCallDetail } from '@velmora/core/ai-agent/reply/tool-call';
import type { ToolCallAddress } from '@velmora/core/ai-agent/reply/tool-call-address';
import { createContext, useContext, useEffect, useSyncExternalStore } from 'react';

export type ToolCallReading =
  | { state: 'ready'; detail: ToolCallDetail }
  | { state: 'loading' | 'failed' | 'needs-connection' };

/** Provides the arguments and results of saved tool calls. */
export interface ToolCallDetailSource {
  /** Tells that a line shows the call. The returned function tells that the line was closed. */
  open(address: ToolCallAddress): () => void;
  /** Must return the same object until its content changes. */
  readingOf(address: ToolCallAddress): ToolCallReading | undefined;
  subscribe(this: void, onChange: () => void): () => void;
}

const LOADING: ToolCallReading = { state: 'loading' };
const FAILED: ToolCallReading = { state: 'failed' };

/** Provided by the AI chats. In other places, tool calls are not read from the site. */
export const ToolCallDetailContext = createContext<ToolCallDetailSource>({
  open: () => () => {},
  readingOf: () => FAILED,
  subscribe: () => () => {},
});

export function useToolCallDetail(address: ToolCallAddress): ToolCallReading {
  const source = useContext(ToolCallDetailContext);
  const { conversationId, messageId, position } = address;
  useEffect(
    () => source.open({ conversationId, messageId, position }),
    [source, conversationId, messageId, position],
  );
  return useSyncExternalStore(source.subscribe, () => source.readingOf(address) ?? LOADING);
}
