import type { WorkflowGraph } from './workflow-graph';

/** The pins that a node's own Expressions read. Its own pins are not among them, and may be the biggest of all. */
export const pinsOfOtherNodes = (pinData: WorkflowGraph['pinData'], nodeName: string) =>
  Object.fromEntries(Object.entries(pinData ?? {}).filter(([name]) => name !== nodeName));
