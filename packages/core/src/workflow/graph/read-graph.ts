import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import { uniqueName } from './node-names';
import { isConnectionEnd, mapOutputs, connectionsOf } from './graph-connections';
import type { Connections, WorkflowGraph } from './workflow-graph';

/** Whether a value from outside has the basic shape of a graph. */
export function isWorkflowGraph(value: unknown): value is WorkflowGraph {
  if (!isPlainRecord(value) || !Array.isArray(value.nodes)) return false;
  const isMap = (held: unknown) => held === undefined || held === null || isRecord(held);
  const isNode = (node: unknown) =>
    isPlainRecord(node) && isFilledText(node.name) && isFilledText(node.type) && isMap(node.parameters);
  return value.nodes.every(isNode) && isMap(value.connections) && isMap(value.pinData);
}

/** The index of the input at which a connection ends. It may be a text or missing. Null if it is not a whole number. */
export function endIndexOf(value: unknown): number | null {
  const index = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : (value ?? 0);
  return Number.isInteger(index) ? (index as number) : null;
}

/** Converts the input index of every connection to a number. Returns the same object if nothing must be changed. */
export function readGraph(graph: WorkflowGraph): WorkflowGraph {
  if (connectionsOf(graph).every(({ end }) => typeof end.index === 'number')) return graph;

  const readEnd = (end: unknown) =>
    isConnectionEnd(end) ? { ...end, index: endIndexOf(end.index) ?? end.index } : end;
  const readEnds = (ends: unknown) => (Array.isArray(ends) ? ends.map(readEnd) : ends);
  const connections = Object.entries(graph.connections ?? {}).map(([from, outputs]) => [
    from,
    mapOutputs(outputs, readEnds),
  ]);
  return { ...graph, connections: Object.fromEntries(connections) as Connections };
}

/**
 * Gives every node a unique name, because connections, pinned data and runs refer to nodes by name. If several nodes
 * have the same name the last one keeps it, because connections are drawn to that one.
 */
export function withOwnNames(graph: WorkflowGraph): WorkflowGraph {
  const lastOf = new Map(graph.nodes.map(({ name }, index) => [name, index]));
  if (lastOf.size === graph.nodes.length) return graph;

  const usedNames = new Set(lastOf.keys());
  const nodes = graph.nodes.map((node, index) => {
    if (lastOf.get(node.name) === index) return node;
    const name = uniqueName(node.name, usedNames);
    usedNames.add(name);
    return { ...node, name };
  });
  return { ...graph, nodes };
}
