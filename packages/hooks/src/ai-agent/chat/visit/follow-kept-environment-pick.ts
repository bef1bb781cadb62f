import { isTaskConversation, openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { AiChatStore } from '../store/ai-chat-state';
import type { AiChatVisitStores } from './ai-chat-visit-stores';

/**
 * After the person has picked an Environment for a Task Conversation, it is shown instead of that in the row. This
 * forgets the pick once the row has synced, so that later changes from other devices are shown.
 */
export function followKeptEnvironmentPick(
  chat: AiChatStore,
  { list, workFolder }: Pick<AiChatVisitStores, 'list' | 'workFolder'>,
): () => void {
  let stopped = false;

  const check = () => {
    const { activeConversation, isDraft, taskFolders, forgetTaskFolder, forgetDraftFolder } = chat.getState();
    const row = openConversationRow(activeConversation, list.getState().conversations);
    if (stopped || isDraft || !row || !isTaskConversation(row)) return;
    // A pick that was made while this was still a chat no longer matters, because the row of a task contains its own
    // Environment.
    forgetDraftFolder(row.id);
    const saved = taskFolders[row.id];
    if (!saved) return;

    const { folder, savedAt } = saved;
    const hasCaughtUp =
      row.work_folder_id === (folder?.id ?? null)
        ? !folder || workFolder.getState().folders.some(({ id }) => id === folder.id)
        : // The row has been changed since, so it holds a later choice.
          (serverTimeMs(row.updated_at) ?? 0) > (serverTimeMs(savedAt) ?? Infinity);
    if (hasCaughtUp) forgetTaskFolder(row.id);
  };

  const unsubscribes = [
    list.subscribe(check),
    workFolder.subscribe(check),
    chat.subscribe((state, before) => {
      const keys = ['activeConversation', 'isDraft', 'pickedFolders', 'taskFolders'] as const;
      // Sending changes the store in several steps, so the check runs after all of them.
      if (keys.some((key) => state[key] !== before[key])) queueMicrotask(check);
    }),
  ];
  check();

  return () => {
    stopped = true;
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
