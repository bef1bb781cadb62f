/*
 * Gives each part of the AI chat its own hook. The hooks hold no state: each joins the shared
 * lookup `useAiChatStores` to a function that picks one store, so they differ only in the store
 * they read.
 */
import { selectorHookOf } from '../../../shared/selector-hook';
import { useAiChatStores } from '../ai-chat-context';

// As with `useAiChat`, the selector must return a value that the store already holds, not a new object.

export const useAiConversationList = selectorHookOf(useAiChatStores, (stores) => stores.list);
export const useAiContentSearch = selectorHookOf(useAiChatStores, (stores) => stores.contentSearch);
export const useAiMessages = selectorHookOf(useAiChatStores, (stores) => stores.messages);
export const useTaskPanel = selectorHookOf(useAiChatStores, (stores) => stores.taskPanel);
export const useStopWork = selectorHookOf(useAiChatStores, (stores) => stores.stopWork);
export const usePointUsage = selectorHookOf(useAiChatStores, (stores) => stores.pointUsage);
export const useScheduledWork = selectorHookOf(useAiChatStores, (stores) => stores.scheduledWork);
export const useEarlierSummary = selectorHookOf(useAiChatStores, (stores) => stores.earlierSummary);
/**
 * The hook's name differs from the key here, as with `useAiConversationList`, which reads `list`.
 */
export const useEnvironments = selectorHookOf(useAiChatStores, (stores) => stores.environmentList);
