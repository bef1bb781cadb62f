/*
 * Gathers the model words from the chat config in one object, which is renewed when one of them
 * changes; missing models become an empty list.
 */
import { useMemo } from 'react';

import type { ModelWords } from '@velmora/core/ai-agent/model-words';

import { useAiAgentChatConfig } from './ai-chat-start-data';

export function useModelWords(): ModelWords {
  const { geminiModels, allThinkingLevels, workKinds } = useAiAgentChatConfig();
  return useMemo(
    () => ({ models: geminiModels ?? [], thinkingLevels: allThinkingLevels, workKinds }),
    [geminiModels, allThinkingLevels, workKinds],
  );
}
