/** How one pass of a node went. A node that the run never reached has no status. */
export const RUN_NODE_STATUSES = ['waiting', 'running', 'success', 'failed', 'cancelled', 'skipped'] as const;

export type RunNodeStatus = (typeof RUN_NODE_STATUSES)[number];
