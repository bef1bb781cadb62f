/*
 * Edits the nodes and connections of a workflow graph without writing into the given one. Changes
 * to the fields of nodes go through `withNodes`, and changes to connections through `withOutput`,
 * which passes the ends of a single output to a callback. If the callback returns the same array,
 * the whole graph is returned as it was, so callers can detect by identity that nothing happened.
 * Connections and pinned data refer to nodes by name, so adding and removing nodes also has to
 * update them through `underNewNames`.
 */
import { ownValue } from '../../value/own-value';
import type { NodeConnection } from './graph-connections';
import { makeNodeId } from './node-ids';
import { uniqueName } from './node-names';
import { underNewNames } from './under-new-names';
import {
  MAIN,
  snap,
  type ConnectionEnd,
  type GraphNode,
  type EndsOfOutput,
  type EndsByOutput,
  type WorkflowGraph,
} from './workflow-graph';

// Each function returns a new graph, in which unchanged nodes are the same objects as before. If the node does not
// exist, nothing changes.

export interface WantedNode extends Pick<GraphNode, 'type' | 'typeVersion' | 'position' | 'parameters'> {
  /** The preferred name. If it is used already, a number is added. */
  label: string;
}

export interface NodeMove {
  name: string;
  position: GraphNode['position'];
}

/** An undefined value removes the key from the node. Use `renameNode` to change the name. */
export type NodeChanges = {
  /**
   * `id` and `name` are excluded, because connections are stored by name and would lose a node
   * whose name changed here.
   */
  [Key in Exclude<keyof GraphNode, 'id' | 'name'>]?: GraphNode[Key] | undefined;
};

/**
 * Also returns the node, because its name may differ from the label and its position is moved to
 * the grid.
 */
export function addNode(graph: WorkflowGraph, wanted: WantedNode): { graph: WorkflowGraph; node: GraphNode } {
  const { type, typeVersion, label, position, parameters = {} } = wanted;
  const name = uniqueName(
    label || type,
    graph.nodes.map((each) => each.name),
  );
  // `typeVersion` is left out entirely if it is undefined, so the node has no key without a value.
  const node: GraphNode = {
    id: makeNodeId(),
    name,
    type,
    ...(typeVersion !== undefined && { typeVersion }),
    position: snapped(position),
    parameters,
  };
  const nodes = [...graph.nodes, node];
  // An old connection to a missing node must not suddenly connect to a new node with that name.
  return {
    graph: { ...graph, nodes, ...underNewNames(graph, (each) => (each === name ? null : each)) },
    node,
  };
}

export function removeNodes(graph: WorkflowGraph, names: Iterable<string>): WorkflowGraph {
  // The names are read once into a set, because an iterable such as a generator could not be read
  // again for the connections.
  const removed = new Set(names);
  return {
    ...graph,
    nodes: graph.nodes.filter(({ name }) => !removed.has(name)),
    ...underNewNames(graph, (name) => (removed.has(name) ? null : name)),
  };
}

/** Does nothing if the connection already exists, or would connect a node to itself. */
export function connect(graph: WorkflowGraph, connection: NodeConnection): WorkflowGraph {
  const { from, fromOutput, to, toInput } = connection;
  const has = (wanted: string) => graph.nodes.some(({ name }) => name === wanted);
  // Indexes must be checked before `withOutput`, which uses `fromOutput` as an array position and
  // as a length.
  if (from === to || !has(from) || !has(to) || !isIndex(fromOutput) || !isIndex(toInput)) return graph;

  return withOutput(graph, connection, (ends) =>
    ends.some(isEndOf(connection)) ? ends : [...ends, { node: to, type: MAIN, index: toInput }],
  );
}

export function disconnect(graph: WorkflowGraph, connection: NodeConnection): WorkflowGraph {
  // `filter` always makes a new array, so `some` is asked first. Otherwise a missing connection
  // would still produce a new graph.
  const isRemoved = isEndOf(connection);
  return withOutput(graph, connection, (ends) =>
    ends.some(isRemoved) ? ends.filter((end) => !isRemoved(end)) : ends,
  );
}

export function moveNodes(graph: WorkflowGraph, moves: readonly NodeMove[]): WorkflowGraph {
  // If a name occurs in several moves, the last one wins.
  const positions = new Map(moves.map(({ name, position }) => [name, snapped(position)]));
  return withNodes(graph, (node) => {
    const position = positions.get(node.name);
    return position ? { ...node, position } : node;
  });
}

export const moveNode = (graph: WorkflowGraph, name: string, position: GraphNode['position']) =>
  moveNodes(graph, [{ name, position }]);

export function updateNode(graph: WorkflowGraph, name: string, changes: NodeChanges): WorkflowGraph {
  return withNodes(graph, (node) => {
    if (node.name !== name) return node;
    // The filter runs after the merge, so it removes keys that `changes` sets to undefined and
    // also those that were undefined in the node before.
    const entries = Object.entries({ ...node, ...changes }).filter(([, value]) => value !== undefined);
    return Object.fromEntries(entries) as unknown as GraphNode;
  });
}

const withNodes = (graph: WorkflowGraph, change: (node: GraphNode) => GraphNode): WorkflowGraph => ({
  ...graph,
  nodes: graph.nodes.map(change),
});

/**
 * Replaces the ends of one output and copies only the objects on the way to it. Other nodes, types
 * and outputs are kept as they are.
 */
function withOutput(
  graph: WorkflowGraph,
  { from, fromOutput, type = MAIN }: NodeConnection,
  change: (ends: EndsOfOutput) => EndsOfOutput,
): WorkflowGraph {
  const byType = ownValue(graph.connections, from);
  const outputs = ownValue(byType, type) ?? [];
  const ends = outputs[fromOutput] ?? [];
  const changed = change(ends);
  // This also covers removing from an output that does not exist: its ends are a new empty list,
  // which comes back unchanged, so no outputs are added.
  if (changed === ends) return graph;

  // Fills the gap up to a new output with empty lists. With one output present and `fromOutput` 3,
  // the length is 4 and outputs 1 to 3 start empty. Existing entries stay, even null.
  const all = Array.from({ length: Math.max(outputs.length, fromOutput + 1) }, (_, index) =>
    index < outputs.length ? outputs[index] : [],
  );
  // `with` copies the array and throws for an index beyond its end, which the length above
  // prevents.
  const held = all.with(fromOutput, changed) as EndsByOutput;
  // A computed key creates an own property even for a node named `__proto__`.
  return { ...graph, connections: { ...graph.connections, [from]: { ...byType, [type]: held } } };
}

/**
 * The output is not compared, because `withOutput` has already selected it.
 */
const isEndOf =
  ({ to, toInput }: NodeConnection) =>
  ({ node, index }: ConnectionEnd) =>
    node === to && index === toInput;

const isIndex = (value: number) => Number.isInteger(value) && value >= 0;

const snapped = ([x, y]: GraphNode['position']): GraphNode['position'] => [snap(x), snap(y)];
