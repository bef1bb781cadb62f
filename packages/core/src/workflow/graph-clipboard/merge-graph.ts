import { makeNodeId } from '../graph/node-ids';
import { uniqueName } from '../graph/node-names';
import { positionOf } from '../graph/node-position';
import { renamedParameters, type WholeTextKeysOf } from '../graph/rename-node';
import { underNewNames } from '../graph/under-new-names';
import { snap, type GraphNode, type WorkflowGraph } from '../graph/workflow-graph';

export interface MergedGraph {
  graph: WorkflowGraph;
  /** The names that the added nodes got, in their order. */
  added: string[];
}

/**
 * Adds the nodes of another graph, with their top left corner at `at`. They get names of their own: a pasted node that
 * kept its name would take over the wires of the one that is there. What names them within the pasted nodes follows, or
 * a copy would go on reading the data of the node that it was copied from.
 */
export function mergeGraph(
  graph: WorkflowGraph,
  incoming: WorkflowGraph,
  at: GraphNode['position'],
  wholeTextKeysOf: WholeTextKeysOf = () => [],
): MergedGraph {
  if (incoming.nodes.length === 0) return { graph, added: [] };

  const places = incoming.nodes.map(positionOf);
  const left = Math.min(...places.map(({ x }) => x));
  const top = Math.min(...places.map(({ y }) => y));

  const taken = new Set(graph.nodes.map(({ name }) => name));
  const newNames = new Map<string, string>();
  const placed = incoming.nodes.map((node, index): GraphNode => {
    const { x, y } = places[index]!;
    const name = uniqueName(node.name, taken);
    taken.add(name);
    newNames.set(node.name, name);
    return { ...node, id: makeNodeId(), name, position: [snap(at[0] + x - left), snap(at[1] + y - top)] };
  });

  // The last first: 甲 may become the 甲 2 that a later node was called until now.
  const renames = [...newNames].filter(([from, to]) => from !== to).toReversed();
  const nodes = placed.map((node): GraphNode => {
    if (!node.parameters) return node;
    // A node names only a few of what may be hundreds of renamed ones. The others are skipped.
    const written = JSON.stringify(node.parameters);
    const keys = wholeTextKeysOf(node);
    const parameters = renames
      .filter(([from]) => written.includes(from) || WRITTEN_OTHERWISE.test(from))
      .reduce((held, [from, to]) => renamedParameters({ parameters: held }, from, to, keys), node.parameters);
    return { ...node, parameters };
  });

  const added = nodes.map(({ name }) => name);
  const isAdded = new Set(added);
  // A wire that led nowhere must not come to life because it happens to name a new node.
  const held = { ...graph, ...underNewNames(graph, (name) => (isAdded.has(name) ? null : name)) };
  const renamed = { ...incoming, ...underNewNames(incoming, (name) => newNames.get(name) ?? null) };
  const pins = renamed.pinData ?? {};
  return {
    graph: {
      ...held,
      nodes: [...graph.nodes, ...nodes],
      connections: { ...held.connections, ...renamed.connections },
      ...(Object.keys(pins).length > 0 && { pinData: { ...held.pinData, ...pins } }),
    },
    added,
  };
}

/** A name that code or JSON does not hold letter by letter. */
const WRITTEN_OTHERWISE = /["'\\}\p{Cc}\p{Cs}]/u;
