import { textOf } from '../node-form/held-values';
import type { NodeTypeLookup } from '../node-form/node-type';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

/**
 * Returns a function that finds which node of `held` a node of `graph` is: the one of the same type and id. Where one
 * of the two has no id, the name decides, unless another node of `graph` is that held node by its id.
 */
export function heldNodesFinder(
  graph: WorkflowGraph,
  held: WorkflowGraph | null | undefined,
): (node: GraphNode) => GraphNode | undefined {
  const heldOfType = ({ type }: GraphNode) => (held?.nodes ?? []).filter((each) => each.type === type);
  // Ids and names compare as text, although a file may hold numbers.
  const isHeld = (node: GraphNode) => heldOfType(node).some((each) => textOf(each.id) === textOf(node.id));
  const claimed = new Set(
    graph.nodes.filter((node) => textOf(node.id) && isHeld(node)).map(({ id }) => textOf(id)),
  );

  return (node) =>
    heldOfType(node).find((each) => {
      const [id, heldId] = [textOf(node.id), textOf(each.id)];
      if (id && heldId) return id === heldId;
      return textOf(node.name) !== '' && textOf(node.name) === textOf(each.name) && !claimed.has(heldId);
    });
}

/**
 * Gives a version to the nodes that came without one: that of the same node in `held`, and for a new node the one at
 * which its type starts. A node that was held without a version stays without.
 */
export function startAtTypeVersions(
  graph: WorkflowGraph,
  typeOf: NodeTypeLookup,
  held?: WorkflowGraph | null,
): WorkflowGraph {
  const heldNodeOf = heldNodesFinder(graph, held);
  const nodes = graph.nodes.map((node) => {
    const type = typeOf(node.type);
    if (!type || holdsVersion(node)) return node;
    const { typeVersion } = heldNodeOf(node) ?? type;
    return typeof typeVersion === 'number' ? { ...node, typeVersion } : node;
  });
  return { ...graph, nodes };
}

const holdsVersion = ({ typeVersion }: GraphNode) => typeof typeVersion === 'number';
