import { ownValue } from '../../value/own-value';
import { makeNodeId } from './node-ids';
import { uniqueName } from './node-names';
import { underNewNames } from './under-new-names';
import {
  MAIN,
  snap,
  type ConnectionEnd,
  type GraphNode,
  type OutputLine,
  type OutputLines,
  type WorkflowGraph,
} from './workflow-graph';

// Each function returns a new graph, in which unchanged nodes are the same objects as before. If the node does not
// exist, nothing changes.

export interface WantedNode extends Pick<GraphNode, 'type' | 'typeVersion' | 'position' | 'parameters'> {
  /** The preferred name. If it is used already, a number is added. */
  label: string;
}

/** A connection from an output line of one node to an input line of another. */
export interface LineJoin {
  from: string;
  fromLine: number;
  to: string;
  toInput: number;
  /** The type of the connection. Only graphs from other programs have types other than `MAIN`. */
  type?: string;
}

export interface NodeMove {
  name: string;
  position: GraphNode['position'];
}

/** An undefined value removes the key from the node. Use `renameNode` to change the name. */
export type NodeChanges = {
  [Key in Exclude<keyof GraphNode, 'id' | 'name'>]?: GraphNode[Key] | undefined;
};

export function addNode(graph: WorkflowGraph, wanted: WantedNode): { graph: WorkflowGraph; node: GraphNode } {
  const { type, typeVersion, label, position, parameters = {} } = wanted;
  const name = uniqueName(
    label || type,
    graph.nodes.map((each) => each.name),
  );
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
  const removed = new Set(names);
  return {
    ...graph,
    nodes: graph.nodes.filter(({ name }) => !removed.has(name)),
    ...underNewNames(graph, (name) => (removed.has(name) ? null : name)),
  };
}

/** Does nothing if the connection already exists, or would connect a node to itself. */
export function connect(graph: WorkflowGraph, join: LineJoin): WorkflowGraph {
  const { from, fromLine, to, toInput } = join;
  const has = (wanted: string) => graph.nodes.some(({ name }) => name === wanted);
  if (from === to || !has(from) || !has(to) || !isLineNumber(fromLine) || !isLineNumber(toInput))
    return graph;

  return withLine(graph, join, (line) =>
    line.some(isEndOf(join)) ? line : [...line, { node: to, type: MAIN, index: toInput }],
  );
}

export function disconnect(graph: WorkflowGraph, join: LineJoin): WorkflowGraph {
  const isRemoved = isEndOf(join);
  return withLine(graph, join, (line) =>
    line.some(isRemoved) ? line.filter((end) => !isRemoved(end)) : line,
  );
}

export function moveNodes(graph: WorkflowGraph, moves: readonly NodeMove[]): WorkflowGraph {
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
    const entries = Object.entries({ ...node, ...changes }).filter(([, value]) => value !== undefined);
    return Object.fromEntries(entries) as unknown as GraphNode;
  });
}

const withNodes = (graph: WorkflowGraph, change: (node: GraphNode) => GraphNode): WorkflowGraph => ({
  ...graph,
  nodes: graph.nodes.map(change),
});

function withLine(
  graph: WorkflowGraph,
  { from, fromLine, type = MAIN }: LineJoin,
  change: (line: OutputLine) => OutputLine,
): WorkflowGraph {
  const byType = ownValue(graph.connections, from);
  const lines = ownValue(byType, type) ?? [];
  const line = lines[fromLine] ?? [];
  const changed = change(line);
  if (changed === line) return graph;

  const all = Array.from({ length: Math.max(lines.length, fromLine + 1) }, (_, index) =>
    index < lines.length ? lines[index] : [],
  );
  const held = all.with(fromLine, changed) as OutputLines;
  return { ...graph, connections: { ...graph.connections, [from]: { ...byType, [type]: held } } };
}

const isEndOf =
  ({ to, toInput }: LineJoin) =>
  ({ node, index }: ConnectionEnd) =>
    node === to && index === toInput;

const isLineNumber = (value: number) => Number.isInteger(value) && value >= 0;

const snapped = ([x, y]: GraphNode['position']): GraphNode['position'] => [snap(x), snap(y)];
