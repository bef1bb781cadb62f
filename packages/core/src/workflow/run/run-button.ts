import type { WorkflowGraph } from '../graph/workflow-graph';
import type { NodeTypeLookup } from '../node-form/node-type';

/** A node of this type starts a run when the person clicks 「執行」. */
export const MANUAL_TRIGGER = 'manualTrigger';

export type RunButton =
  | { kind: 'none' }
  | { kind: 'direct'; triggerNode: string }
  /** The person must choose one of these nodes. */
  | { kind: 'pick'; triggerNodes: readonly string[] };

/** The node from which 「執行」 starts the run. Disabled nodes are ignored. */
export function runButtonOf(graph: WorkflowGraph, typeOf: NodeTypeLookup, mayEdit: boolean): RunButton {
  const triggers = graph.nodes.filter(
    ({ type, disabled }) => disabled !== true && typeOf(type)?.group === 'trigger',
  );
  const start =
    triggers.find(({ type }) => type === MANUAL_TRIGGER) ?? (triggers.length === 1 ? triggers[0] : undefined);
  if (!mayEdit || triggers.length === 0) return { kind: 'none' };
  return start
    ? { kind: 'direct', triggerNode: start.name }
    : { kind: 'pick', triggerNodes: triggers.map(({ name }) => name) };
}
