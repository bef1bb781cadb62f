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
  { list, environmentList }: Pick<AiChatVisitStores, 'list' | 'environmentList'>,
): () => void {
  let stopped = false;

  const check = () => {
    const { activeConversation, isDraft, taskEnvironments, forgetTaskEnvironment, forgetDraftEnvironment } =
      chat.getState();
    const row = openConversationRow(activeConversation, list.getState().conversations);
    if (stopped || isDraft || !row || !isTaskConversation(row)) return;
    // A pick that was made while this was still a chat no longer matters, because the row of a task contains its own
    // Environment.
    forgetDraftEnvironment(row.id);
    const saved = taskEnvironments[row.id];
    if (!saved) return;

    const { environment, savedAt } = saved;
    const hasCaughtUp =
      row.work_folder_id === (environment?.id ?? null)
        ? !environment || environmentList.getState().environments.some(({ id }) => id === environment.id)
        : // The row has been changed since, so it holds a later choice.
          (serverTimeMs(row.updated_at) ?? 0) > (serverTimeMs(savedAt) ?? Infinity);
    if (hasCaughtUp) forgetTaskEnvironment(row.id);
  };

  const unsubscribes = [
    list.subscribe(check),
    environmentList.subscribe(check),
    chat.subscribe((state, before) => {
      const keys = ['activeConversation', 'isDraft', 'pickedEnvironments', 'taskEnvironments'] as const;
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
