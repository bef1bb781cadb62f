import type { RunNodeStatus } from '../run/run-node-status';
import type { RunNodeRow } from '../run/run-record';

/** The state of a node in the run that is being shown. */
export interface NodeRunState {
  /** The status of each pass, the oldest first. A node in a loop has several passes in one run. */
  turns: readonly RunNodeStatus[];
  /** The number of items from all passes together. */
  itemCount: number;
}

/** `rows` are the passes of the node, the oldest first. Null if the run has not reached the node. */
export const nodeRunStateOf = (rows: readonly RunNodeRow[] | undefined): NodeRunState | null =>
  rows?.length
    ? {
        turns: rows.map(({ status }) => status),
        itemCount: rows.reduce((sum, { output_count: count }) => sum + count, 0),
      }
    : null;

/** Whether a node with this status has received items. */
const HAS_RECEIVED_ITEMS: Record<RunNodeStatus, boolean> = {
  waiting: true,
  running: true,
  success: true,
  failed: true,
  cancelled: true,
  skipped: false,
};

interface NodeRunData {
  /** The status of the last pass. */
  state?: RunNodeStatus;
  itemCount?: number;
  turnCount?: number;
}

/** The data of the run that a card shows. */
export function nodeRunData(run: NodeRunState | null | undefined): NodeRunData {
  const state = run?.turns.at(-1);
  return run && state ? { state, itemCount: run.itemCount, turnCount: run.turns.length } : {};
}

export type ConnectionRunState = 'success' | 'failed';

/**
 * The colour of the connection between two nodes. It depends on all passes, because a node in a loop may already work
 * on its next pass, and the colour would flicker.
 */
export function connectionRunStateOf(
  sent: NodeRunState | null | undefined,
  got: NodeRunState | null | undefined,
): ConnectionRunState | undefined {
  if (sent?.turns.includes('success') && got?.turns.some((status) => HAS_RECEIVED_ITEMS[status]))
    return 'success';
  return sent?.turns.at(-1) === 'failed' ? 'failed' : undefined;
}
