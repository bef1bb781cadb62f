import type { AiChatStores } from '../ai-chat-context';

/**
 * Reads the Point Usage when a conversation opens, when the AI stops working, and when the synced title changes. The
 * site writes a new title only after it has recorded the points, so other windows notice new points by it. Returns the
 * function that stops it.
 */
export function followPointUsage({
  chat,
  list,
  taskPanel,
  pointUsage,
}: Pick<AiChatStores, 'chat' | 'list' | 'taskPanel' | 'pointUsage'>): () => void {
  /** `row` is undefined until the list contains the conversation. */
  let seen: { id: string; idle: boolean; row?: { title: string | null } } | null = null;

  const check = () => {
    const { activeConversation, sending, aiProcessing } = chat.getState();
    const before = seen?.id === activeConversation?.id ? seen : null;
    seen = null;
    if (!activeConversation) return;

    const { id } = activeConversation;
    const idle = !sending && !aiProcessing && !taskPanel.getState().working;
    const row = list.getState().conversations.find((each) => each.id === id) ?? before?.row;
    seen = { id, idle, row };
    const isRenamed = before?.row !== undefined && before.row.title !== row?.title;
    if (!before || (idle && !before.idle) || isRenamed) void pointUsage.getState().load(id);
  };

  const unsubscribes = [chat, list, taskPanel].map((store) => store.subscribe(check));
  check();
  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe();
    pointUsage.getState().leave();
  };
}
