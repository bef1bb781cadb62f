import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import { uniqueName } from './node-names';
import { isConnectionEnd, mapLines, wiresOf } from './wires';
import type { Connections, WorkflowGraph } from './workflow-graph';

/** Whether a value from outside has the shape that everything here stands on. */
export function isWorkflowGraph(value: unknown): value is WorkflowGraph {
  if (!isPlainRecord(value) || !Array.isArray(value.nodes)) return false;
  const isMap = (held: unknown) => held === undefined || held === null || isRecord(held);
  const isNode = (node: unknown) =>
    isPlainRecord(node) && isFilledText(node.name) && isFilledText(node.type) && isMap(node.parameters);
  return value.nodes.every(isNode) && isMap(value.connections) && isMap(value.pinData);
}

/** The input line that a wire names, which may be text or missing. Null for anything that is no whole number. */
export function endIndexOf(value: unknown): number | null {
  const index = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : (value ?? 0);
  return Number.isInteger(index) ? (index as number) : null;
}

/** Gives every wire the number of its input line. A graph in which nothing is to be done stays the same object. */
export function readGraph(graph: WorkflowGraph): WorkflowGraph {
  if (wiresOf(graph).every(({ end }) => typeof end.index === 'number')) return graph;

  const readEnd = (end: unknown) =>
    isConnectionEnd(end) ? { ...end, index: endIndexOf(end.index) ?? end.index } : end;
  const readLine = (line: unknown) => (Array.isArray(line) ? line.map(readEnd) : line);
  const connections = Object.entries(graph.connections ?? {}).map(([from, outputs]) => [
    from,
    mapLines(outputs, readLine),
  ]);
  return { ...graph, connections: Object.fromEntries(connections) as Connections };
}

/**
 * Gives every node a name of its own, since wires, pins and runs know it by nothing else. Of nodes that share a name
 * the last one keeps it, because the wires are drawn to that one.
 */
export function withOwnNames(graph: WorkflowGraph): WorkflowGraph {
  const lastOf = new Map(graph.nodes.map(({ name }, index) => [name, index]));
  if (lastOf.size === graph.nodes.length) return graph;

  const taken = new Set(lastOf.keys());
  const nodes = graph.nodes.map((node, index) => {
    if (lastOf.get(node.name) === index) return node;
    const name = uniqueName(node.name, taken);
    taken.add(name);
    return { ...node, name };
  });
  return { ...graph, nodes };
}
