/*
 * Counts the open marks of each conversation and writes to its row whether any are left, so one
 * job that ends does not hide another that still runs.
 */
import type { Site } from '../../../kit/site';
import { metadataWith } from '../../conversation/rows';

/** Returns a function that marks a conversation as busy, until the function that it returns is called. */
export function createBusyMarks(site: Site): (conversationId: string) => () => void {
  const counts = new Map<string, number>();

  return (conversationId) => {
    const count = (step: number) => {
      const next = (counts.get(conversationId) ?? 0) + step;
      counts.set(conversationId, next);
      writeBusy(site, conversationId, next > 0);
    };
    count(1);
    return () => count(-1);
  };
}

export function writeBusy({ tables, time }: Site, conversationId: string, isBusy: boolean): void {
  const row = tables.ai_conversations.get(conversationId);
  if (!row) return;
  // A task that is already awake keeps its first `task_awake_since`, and going idle clears it.
  tables.ai_conversations.patch(conversationId, {
    metadata: metadataWith(row, { is_ai_processing: isBusy }),
    ...(row.mode === 'task' && {
      task_wake_at: null,
      task_awake_since: isBusy ? (row.task_awake_since ?? time()) : null,
    }),
  });
}
