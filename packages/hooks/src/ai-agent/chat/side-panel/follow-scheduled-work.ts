import { newestSyncedAiIdOf } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { lateScheduledWorkChanges } from '@velmora/core/ai-agent/scheduled-work/switch-scheduled-work';

import type { AiChatStores } from '../ai-chat-context';

/**
 * Reads the Scheduled Work when a conversation opens, and again after each new AI message, because the time of the next
 * run may have changed or the AI may have scheduled new work. Returns the function that stops it.
 */
export function followScheduledWork({
  chat,
  messages,
  scheduledWork,
}: Pick<AiChatStores, 'chat' | 'messages' | 'scheduledWork'>): () => void {
  /** `newestId` is undefined until the conversation's messages have been read. */
  let seen: { id: string; newestId: string | null | undefined } | null = null;

  const check = () => {
    const id = chat.getState().activeConversation?.id;
    const before = seen?.id === id ? seen : null;
    seen = null;
    if (id === undefined) return;

    const shown = messages.getState();
    // Just after a conversation was opened, the message store may still contain the messages of the previous one.
    const isSettled = !shown.loading && (shown.messages[0]?.conversation_id ?? id) === id;
    const newestId = isSettled ? newestSyncedAiIdOf(shown.messages) : before?.newestId;
    seen = { id, newestId };

    if (!before || (before.newestId !== undefined && before.newestId !== newestId))
      void scheduledWork.getState().load(id);
  };

  const rereadIfOpen = () => {
    if (seen) void scheduledWork.getState().load(seen.id);
  };
  const unsubscribes = [
    ...[chat, messages].map((store) => store.subscribe(check)),
    lateScheduledWorkChanges.on(rereadIfOpen),
  ];
  check();

  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe();
    scheduledWork.getState().leave();
  };
}
