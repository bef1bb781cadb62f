import { isTaskConversation, openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { AiChatStore } from '../store/ai-chat-state';
import type { AiChatVisitStores } from './ai-chat-visit-stores';

/**
 * The Environment picked for a Task Conversation is shown in place of its row's until the sync has caught up.
 * Then this forgets the pick, so that a later change on another device shows.
 */
export function followKeptEnvironmentPick(
  chat: AiChatStore,
  { list, workFolder }: Pick<AiChatVisitStores, 'list' | 'workFolder'>,
): () => void {
  let stopped = false;

  const check = () => {
    const { activeConversation, isDraft, pickedFolders, forgetDraftFolder } = chat.getState();
    const row = openConversationRow(activeConversation, list.getState().conversations);
    if (stopped || isDraft || !row || !isTaskConversation(row)) return;
    const pick = pickedFolders[row.id];
    if (pick === undefined) return;

    const hasCaughtUp = pick
      ? row.work_folder_id === pick.id && workFolder.getState().folders.some(({ id }) => id === pick.id)
      : !row.work_folder_id;
    if (hasCaughtUp) forgetDraftFolder(row.id);
  };

  const unsubscribes = [
    list.subscribe(check),
    workFolder.subscribe(check),
    chat.subscribe((state, before) => {
      const keys = ['activeConversation', 'isDraft', 'pickedFolders'] as const;
      // A send changes the store in several steps, and the check must see them all.
      if (keys.some((key) => state[key] !== before[key])) queueMicrotask(check);
    }),
  ];
  check();

  return () => {
    stopped = true;
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
