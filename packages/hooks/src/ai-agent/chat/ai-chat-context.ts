import { createContext } from 'react';
import { useStore } from 'zustand';
import type { AiChatParts } from './ai-chat-parts';
import type { AiChatState, AiChatStore } from './store/ai-chat-state';
import type { AiChatVisitStores } from './visit/ai-chat-visit-stores';
import { useRequiredContext } from '../../shared/use-required-context';
import type { EnvironmentSaveStore } from '../environments/environment-save-store';

/** The stores of one visit. The object stays the same during the visit, so that its readers are not drawn again. */
export interface AiChatStores extends AiChatVisitStores {
  parts: AiChatParts;
  chat: AiChatStore;
  /** Kept between visits, like the chat: a save may still be under way in the next one. */
  environmentSaves: EnvironmentSaveStore;
}

export const AiChatContext = createContext<AiChatStores | null>(null);

export const useAiChatStores = (): AiChatStores => useRequiredContext(AiChatContext, 'AiChatContext');

/**
 * `selector` must return a value that the store already holds, not a new object, because every word of a streaming
 * reply changes the store.
 */
export function useAiChat<Value>(selector: (state: AiChatState) => Value): Value {
  return useStore(useAiChatStores().chat, selector);
}
