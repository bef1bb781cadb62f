/*
 * Connects the allowance switches of an Environment to React. The store is created once per
 * mounted component, and later versions of the Environment reach it through `follow`.
 */
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { EnvironmentView } from '@velmora/core/ai-agent/environments/environment-view';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { createFolderAllowanceStore } from './folder-allowance-store';

/** The switches of the Environment that was given first. */
export function useFolderAllowanceSave(environment: EnvironmentView) {
  const { chat, parts } = useAiChatStores();
  const online = useAiChat((state) => state.online);
  const [store] = useState(() =>
    createFolderAllowanceStore({
      http: parts.http,
      environment,
      // Read from the chat store at the time of the call. The `online` of the first render would
      // stay fixed in this function.
      isOnline: () => chat.getState().online,
    }),
  );
  useLayoutEffect(() => store.getState().follow(environment), [store, environment]);
  const { shown, saving, set } = useStore(store);
  return { shown, saving, blockedBy: readOnlyReasonOf(online), set };
}
