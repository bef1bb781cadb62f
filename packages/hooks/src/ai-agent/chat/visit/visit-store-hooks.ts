import { type StoreApi, useStore } from 'zustand';
import { type AiChatStores, useAiChatStores } from '../ai-chat-context';

// Like `useAiChat`, each of these must select a value that the store already holds, not a new object.

export const useAiConversationList = selectorHookOf((stores) => stores.list);
export const useAiContentSearch = selectorHookOf((stores) => stores.contentSearch);
export const useAiMessages = selectorHookOf((stores) => stores.messages);
export const useTaskPanel = selectorHookOf((stores) => stores.taskPanel);
export const useStopWork = selectorHookOf((stores) => stores.stopWork);
export const usePointUsage = selectorHookOf((stores) => stores.pointUsage);
export const useScheduledWork = selectorHookOf((stores) => stores.scheduledWork);
export const useEarlierSummary = selectorHookOf((stores) => stores.earlierSummary);
export const useWorkFolders = selectorHookOf((stores) => stores.workFolder);

function selectorHookOf<State>(storeOf: (stores: AiChatStores) => StoreApi<State>) {
  return function useVisitStore<Value>(selector: (state: State) => Value): Value {
    return useStore(storeOf(useAiChatStores()), selector);
  };
}
