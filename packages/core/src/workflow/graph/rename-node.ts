import { isRecord } from '../../value/is-record';
import { settledName } from './node-names';
import { renameNodeReferences } from './node-references';
import { underNewNames } from './under-new-names';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

type Parameters = NonNullable<GraphNode['parameters']>;

/** Returns the keys of fields that contain code. References to nodes are changed in their whole text. */
export type WholeTextKeysOf = (node: GraphNode) => readonly string[];

/**
 * Renames a node and all references to it: connections, pinned data, and the expressions of all nodes. Always use this
 * to change a name.
 */
export function renameNode(
  graph: WorkflowGraph,
  from: string,
  to: string,
  wholeTextKeysOf: WholeTextKeysOf = () => [],
): WorkflowGraph {
  const name = settledName(graph, from, to);
  if (name === from) return graph;

  return {
    ...graph,
    nodes: graph.nodes.map((node) => {
      const parameters = renamedParameters(node, from, name, wholeTextKeysOf(node));
      if (node.name === from) return { ...node, name, parameters };
      return parameters === (node.parameters ?? NO_PARAMETERS) ? node : { ...node, parameters };
    }),
    // No node had the name `name` before. Old connections to it are removed, because they would suddenly connect to
    // this node.
    ...underNewNames(graph, (each) => (each === from ? name : each === name ? null : each)),
  };
}

/** Returns the same object if nothing refers to the node. */
export function renamedParameters(
  { parameters }: Pick<GraphNode, 'parameters'>,
  from: string,
  to: string,
  wholeTextKeys: readonly string[],
): Parameters {
  // In a graph that was written by hand, this may be null.
  return changedValues(parameters ?? NO_PARAMETERS, (value, key) =>
    typeof value === 'string' && wholeTextKeys.includes(key)
      ? renameNodeReferences(value, from, to)
      : renamedExpressions(value, from, to),
  );
}

/** Changes the expressions in a value, at any level. Returns the same object if none refers to the node. */
export function renamedExpressions(value: unknown, from: string, to: string, depth = 0): unknown {
  if (typeof value === 'string') return value.startsWith('=') ? renameNodeReferences(value, from, to) : value;
  if (!isRecord(value) || depth > DEEPEST) return value;
  return changedValues(value, (held) => renamedExpressions(held, from, to, depth + 1));
}

/** Values of a form are never nested this deep, and going deeper would overflow the stack. */
const DEEPEST = 500;

const NO_PARAMETERS: Parameters = Object.freeze({});

/** Returns the same object if nothing changed. */
function changedValues<Held extends Readonly<Record<string, unknown>>>(
  held: Held,
  change: (value: unknown, key: string) => unknown,
): Held {
  const entries = Object.entries(held).map(([key, value]) => [key, change(value, key)] as const);
  if (entries.every(([key, value]) => value === held[key])) return held;
  const changed = Array.isArray(held) ? entries.map(([, value]) => value) : Object.fromEntries(entries);
  return changed as unknown as Held;
}
