import type { ToolCallDetail } from '@velmora/core/ai-agent/reply/tool-call';
import type { ToolCallAddress } from '@velmora/core/ai-agent/reply/tool-call-address';
import { createContext, useContext, useEffect, useSyncExternalStore } from 'react';

export type ToolCallReading =
  | { state: 'ready'; detail: ToolCallDetail }
  | { state: 'loading' | 'failed' | 'needs-connection' };

/** Where the message screens get the arguments and result of a saved tool call. */
export interface ToolCallDetailSource {
  /** One more line shows the call, until the returned function is called. */
  open(address: ToolCallAddress): () => void;
  /** Must return the same object until the reading changes. */
  readingOf(address: ToolCallAddress): ToolCallReading | undefined;
  subscribe(this: void, onChange: () => void): () => void;
}

const LOADING: ToolCallReading = { state: 'loading' };
const FAILED: ToolCallReading = { state: 'failed' };

/** An AI chat provides it. A message drawn anywhere else asks the site nothing. */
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
