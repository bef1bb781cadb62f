import { workFolderViewOf, type WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useAiChatStores } from '../ai-chat-context';
import { useOpenConversationRow } from '../list/use-open-conversation-row';

/** The Environment in the synced row of the open conversation, so that a pick made on another device is shown too. */
export function useWorkFolder(): WorkFolderView | null {
  const { workFolder } = useAiChatStores();
  const folderId = useOpenConversationRow((row) => row?.work_folder_id);
  const folder = useStore(workFolder, (state) => state.folders.find(({ id }) => id === folderId));
  const computer = useStore(workFolder, (state) =>
    state.computers.find(({ id }) => id === folder?.computer_id),
  );
  return useMemo(() => (folder ? workFolderViewOf(folder, computer ?? null) : null), [folder, computer]);
}
