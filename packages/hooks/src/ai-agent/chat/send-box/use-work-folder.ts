import { openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { workFolderViewOf, type WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useAiChat, useAiChatStores } from '../ai-chat-context';

/** The Environment that the open conversation's synced row names, so a pick made on another device shows too. */
export function useWorkFolder(): WorkFolderView | null {
  const { list, workFolder } = useAiChatStores();
  const open = useAiChat((state) => state.activeConversation);
  const folderId = useStore(list, (state) => openConversationRow(open, state.conversations)?.work_folder_id);
  const folder = useStore(workFolder, (state) => state.folders.find(({ id }) => id === folderId));
  const computer = useStore(workFolder, (state) =>
    state.computers.find(({ id }) => id === folder?.computer_id),
  );
  return useMemo(() => (folder ? workFolderViewOf(folder, computer ?? null) : null), [folder, computer]);
}
