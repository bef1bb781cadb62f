/** The states of a pass. A node that was not reached has none. */
export const RUN_NODE_STATUSES = ['waiting', 'running', 'success', 'failed', 'cancelled', 'skipped'] as const;

export type RunNodeStatus = (typeof RUN_NODE_STATUSES)[number];
