import {
  environmentViewOf,
  type EnvironmentView,
} from '@velmora/core/ai-agent/environments/environment-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useAiChatStores } from '../ai-chat-context';
import { useOpenConversationRow } from '../list/use-open-conversation-row';

/** The Environment in the synced row of the open conversation, so that a pick made on another device is shown too. */
export function useSyncedEnvironment(): EnvironmentView | null {
  const { environmentList } = useAiChatStores();
  const environmentId = useOpenConversationRow((row) => row?.work_folder_id);
  const environment = useStore(environmentList, (state) =>
    state.environments.find(({ id }) => id === environmentId),
  );
  const computer = useStore(environmentList, (state) =>
    state.computers.find(({ id }) => id === environment?.computer_id),
  );
  return useMemo(
    () => (environment ? environmentViewOf(environment, computer ?? null) : null),
    [environment, computer],
  );
}
