import { makeNodeId } from '../graph/node-ids';
import { uniqueName } from '../graph/node-names';
import { positionOf } from '../graph/node-position';
import { renamedParameters, type WholeTextKeysOf } from '../graph/rename-node';
import { underNewNames } from '../graph/under-new-names';
import { snap, type GraphNode, type WorkflowGraph } from '../graph/workflow-graph';

export interface MergedGraph {
  graph: WorkflowGraph;
  /** The names of the added nodes, in their order. */
  added: string[];
}

/**
 * Adds the nodes of another graph, with their top left corner at `at`. A node whose name is used already gets a new one,
 * because connections refer to nodes by name. References between the added nodes are changed to the new names, because a
 * copy would otherwise read the data of the original.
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

  const usedNames = new Set(graph.nodes.map(({ name }) => name));
  const newNames = new Map<string, string>();
  const placed = incoming.nodes.map((node, index): GraphNode => {
    const { x, y } = places[index]!;
    const name = uniqueName(node.name, usedNames);
    usedNames.add(name);
    newNames.set(node.name, name);
    return { ...node, id: makeNodeId(), name, position: [snap(at[0] + x - left), snap(at[1] + y - top)] };
  });

  // The names are replaced in reverse order, because 甲 may be renamed to 甲 2, the old name of a later node.
  const renames = [...newNames].filter(([from, to]) => from !== to).toReversed();
  const nodes = placed.map((node): GraphNode => {
    if (!node.parameters) return node;
    // A node refers to few of the renamed nodes, and there may be hundreds. The others are skipped.
    const written = JSON.stringify(node.parameters);
    const keys = wholeTextKeysOf(node);
    const parameters = renames
      .filter(([from]) => written.includes(from) || WRITTEN_OTHERWISE.test(from))
      .reduce((held, [from, to]) => renamedParameters({ parameters: held }, from, to, keys), node.parameters);
    return { ...node, parameters };
  });

  const added = nodes.map(({ name }) => name);
  const isAdded = new Set(added);
  // An old connection to a missing node must not suddenly connect to an added node with that name.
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

/** Characters that are escaped in code or JSON, so that a name with them cannot be found as it is. */
const WRITTEN_OTHERWISE = /["'\\}\p{Cc}\p{Cs}]/u;
