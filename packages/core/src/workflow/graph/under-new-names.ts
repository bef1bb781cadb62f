import { isConnectionEnd, mapLines, wiresOf } from './wires';
import type { WorkflowGraph } from './workflow-graph';

/** The name that a node has from now on, or null if it is gone. */
export type NewName = (name: string) => string | null;

/**
 * The wires and pins of a graph after its nodes changed their names, as far as these concern them. Those of a node that
 * is gone are left out: the site refuses a graph with a wire to nowhere.
 */
export function underNewNames(
  { connections, pinData }: WorkflowGraph,
  newName: NewName,
): Pick<WorkflowGraph, 'connections' | 'pinData'> {
  const named = [
    ...Object.keys(connections ?? {}),
    ...wiresOf({ connections }).map(({ end }) => end.node),
    ...Object.keys(pinData ?? {}),
  ];
  if (named.every((name) => newName(name) === name)) return {};

  const withEnds = (line: unknown) =>
    Array.isArray(line) ? line.flatMap((end: unknown) => endUnderNewName(end, newName)) : (line ?? []);

  return {
    ...(connections && {
      connections: entriesUnderNewNames(connections, newName, (outputs) => mapLines(outputs, withEnds)),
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

// `Object.fromEntries` keeps a node called "__proto__" an ordinary key, which an assignment would not.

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
