import { isConnectionEnd, mapOutputs, connectionsOf } from './graph-connections';
import type { WorkflowGraph } from './workflow-graph';

/** The new name of a node. Null if the node was deleted. */
export type NewName = (name: string) => string | null;

/**
 * The connections and pinned data after nodes were renamed or deleted. Those of deleted nodes are left out, because the
 * site refuses a graph with a connection to a missing node.
 */
export function underNewNames(
  { connections, pinData }: WorkflowGraph,
  newName: NewName,
): Pick<WorkflowGraph, 'connections' | 'pinData'> {
  const named = [
    ...Object.keys(connections ?? {}),
    ...connectionsOf({ connections }).map(({ end }) => end.node),
    ...Object.keys(pinData ?? {}),
  ];
  if (named.every((name) => newName(name) === name)) return {};

  const withEnds = (ends: unknown) =>
    Array.isArray(ends) ? ends.flatMap((end: unknown) => endUnderNewName(end, newName)) : (ends ?? []);

  return {
    ...(connections && {
      connections: entriesUnderNewNames(connections, newName, (outputs) => mapOutputs(outputs, withEnds)),
    }),
    ...(pinData && { pinData: entriesUnderNewNames(pinData, newName, (pin) => pin) }),
  };
}

function endUnderNewName(end: unknown, newName: NewName): unknown[] {
  if (!isConnectionEnd(end)) return [end];
  const node = newName(end.node);
  if (node === null) return [];
  return [node === end.node ? end : { ...end, node }];
}

// Unlike an assignment, `Object.fromEntries` also works for a node with the name "__proto__".
function entriesUnderNewNames<Value>(
  held: Readonly<Record<string, Value>>,
  newName: NewName,
  change: (value: Value) => Value,
): Record<string, Value> {
  return Object.fromEntries(
    Object.entries(held).flatMap(([name, value]) => {
      const next = newName(name);
      return next === null ? [] : [[next, change(value)]];
    }),
  );
}
