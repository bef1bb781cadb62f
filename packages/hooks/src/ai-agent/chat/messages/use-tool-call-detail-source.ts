/*
 * Adapts the chat's tool call detail store to the source that tool call lines read from.
 */
import { toolCallDetailKey } from '@velmora/core/ai-agent/reply/tool-call-address';
import { useMemo } from 'react';
import type { ToolCallDetailSource } from '../../../conversation/use-tool-call-detail';
import { useAiChatStores } from '../ai-chat-context';

/** The value of the `ToolCallDetailContext` around an AI chat's message list. */
export function useToolCallDetailSource(): ToolCallDetailSource {
  const { toolCallDetail } = useAiChatStores();
  return useMemo(
    () => ({
      open: toolCallDetail.getState().open,
      // Looks in the current entries at each call, so the source can stay the same object while
      // entries change.
      readingOf: (address) => toolCallDetail.getState().entries[toolCallDetailKey(address)],
      subscribe: toolCallDetail.subscribe,
    }),
    [toolCallDetail],
  );
}
