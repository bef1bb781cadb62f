import type { RunNodeStatus } from '../run/run-node-status';
import type { RunNodeRow } from '../run/run-record';

/** How one node did in the run that is being watched. */
export interface NodeRunState {
  /** The status of each pass, oldest first. */
  turns: readonly RunNodeStatus[];
  /** The items that the node gave out in all passes together. */
  itemCount: number;
}

export type RunStateLookup = (nodeName: string) => NodeRunState | null | undefined;

/** `rows` are the passes of one node, oldest first. Null for a node that the run has not reached. */
export const nodeRunStateOf = (rows: readonly RunNodeRow[] | undefined): NodeRunState | null =>
  rows?.length
    ? {
        turns: rows.map(({ status }) => status),
        itemCount: rows.reduce((sum, { output_count: count }) => sum + count, 0),
      }
    : null;

/** Whether a node with this status received items. */
export const REALLY_RAN: Record<RunNodeStatus, boolean> = {
  waiting: true,
  running: true,
  success: true,
  failed: true,
  cancelled: true,
  skipped: false,
};

/** A type and not an interface, so that it can be part of the data of a card of React Flow. */
export type NodeRunData = {
  /** The status of the newest pass. */
  state?: RunNodeStatus;
  itemCount?: number;
  turnCount?: number;
};

/** What a card shows of the run. */
export function nodeRunData(run: NodeRunState | null | undefined): NodeRunData {
  const state = run?.turns.at(-1);
  return run && state ? { state, itemCount: run.itemCount, turnCount: run.turns.length } : {};
}

export type EdgeRunState = 'success' | 'failed';

/**
 * The colour of a line between two nodes. It looks at every pass, not only at the newest: a node in a loop often works
 * on its next pass while its earlier items are on their way, and its lines would flicker.
 */
export function edgeRunStateOf(
  sent: NodeRunState | null | undefined,
  got: NodeRunState | null | undefined,
): EdgeRunState | undefined {
  if (sent?.turns.includes('success') && got?.turns.some((status) => REALLY_RAN[status])) return 'success';
  return sent?.turns.at(-1) === 'failed' ? 'failed' : undefined;
}
