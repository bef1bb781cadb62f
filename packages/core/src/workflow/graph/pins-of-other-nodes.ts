import type { WorkflowGraph } from './workflow-graph';

/**
 * The pinned data that the expressions of a node can read. Its own is left out, because it is not needed and may be
 * large.
 */
export const pinsOfOtherNodes = (pinData: WorkflowGraph['pinData'], nodeName: string) =>
  Object.fromEntries(Object.entries(pinData ?? {}).filter(([name]) => name !== nodeName));
