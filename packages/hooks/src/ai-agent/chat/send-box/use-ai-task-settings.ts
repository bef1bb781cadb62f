import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { useLayoutEffect, useMemo } from 'react';
import { useAiChatStores } from '../ai-chat-context';
import { chooseModel, chooseThinkingLevel, followTaskConversationSettings } from './task-settings';

/** The functions return why the choice was not saved, in words for the person. Null if it was. */
export interface AiTaskSettings {
  chooseModel(model: string): Promise<string | null>;
  chooseThinkingLevel(level: string): Promise<string | null>;
}

export function useAiTaskSettings(entry: LookOutcome | null): AiTaskSettings {
  const stores = useAiChatStores();
  // Starts only after the entry, because the entry also sets these picks and would overwrite the task's settings.
  const hasEntered = entry !== null;
  useLayoutEffect(
    () => (hasEntered ? followTaskConversationSettings(stores) : undefined),
    [stores, hasEntered],
  );

  return useMemo(
    () => ({
      chooseModel: (model) => chooseModel(stores, model),
      chooseThinkingLevel: (level) => chooseThinkingLevel(stores, level),
    }),
    [stores],
  );
}
