import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { createFolderAllowanceStore } from './folder-allowance-store';

/** The switches of the folder that was given first. */
export function useFolderAllowanceSave(folder: WorkFolderView) {
  const { chat, parts } = useAiChatStores();
  const online = useAiChat((state) => state.online);
  const [store] = useState(() =>
    createFolderAllowanceStore({
      http: parts.http,
      folder,
      isOnline: () => chat.getState().online,
    }),
  );
  useLayoutEffect(() => store.getState().follow(folder), [store, folder]);
  const { shown, saving, set } = useStore(store);
  return { shown, saving, blockedBy: readOnlyReasonOf(online), set };
}
