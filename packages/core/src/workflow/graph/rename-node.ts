import { isRecord } from '../../value/is-record';
import { settledName } from './node-names';
import { renameNodeReferences } from './node-references';
import { underNewNames } from './under-new-names';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

type Parameters = NonNullable<GraphNode['parameters']>;

/** The keys of a node's fields whose whole text may name nodes without being an Expression, such as its code. */
export type WholeTextKeysOf = (node: GraphNode) => readonly string[];

/**
 * Renames a node together with everything that names it: the wires that leave and reach it, its pins, and the
 * Expressions of every node. Nothing else may change a name, or one of these would keep the old one.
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
    // No node was called `name` so far: a wire that names it leads nowhere, and must not come to life now.
    ...underNewNames(graph, (each) => (each === from ? name : each === name ? null : each)),
  };
}

/** Returns the same object when nothing in it names the node. */
export function renamedParameters(
  { parameters }: Pick<GraphNode, 'parameters'>,
  from: string,
  to: string,
  wholeTextKeys: readonly string[],
): Parameters {
  // A graph that was written by hand may hold null here.
  return changedValues(parameters ?? NO_PARAMETERS, (value, key) =>
    typeof value === 'string' && wholeTextKeys.includes(key)
      ? renameNodeReferences(value, from, to)
      : renamedExpressions(value, from, to),
  );
}

/** Rewrites the Expressions in a value, however they are nested. Returns the same object when none names the node. */
export function renamedExpressions(value: unknown, from: string, to: string, depth = 0): unknown {
  if (typeof value === 'string') return value.startsWith('=') ? renameNodeReferences(value, from, to) : value;
  if (!isRecord(value) || depth > DEEPEST) return value;
  return changedValues(value, (held) => renamedExpressions(held, from, to, depth + 1));
}

/** No form nests its values so deep, and reading on would overflow the stack. */
const DEEPEST = 500;

const NO_PARAMETERS: Parameters = Object.freeze({});

/** Returns the same object when no value changed. */
function changedValues<Held extends Readonly<Record<string, unknown>>>(
  held: Held,
  change: (value: unknown, key: string) => unknown,
): Held {
  const entries = Object.entries(held).map(([key, value]) => [key, change(value, key)] as const);
  if (entries.every(([key, value]) => value === held[key])) return held;
  const changed = Array.isArray(held) ? entries.map(([, value]) => value) : Object.fromEntries(entries);
  return changed as unknown as Held;
}
