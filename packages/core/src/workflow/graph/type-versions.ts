import { textOf } from '../node-form/held-values';
import type { NodeTypeLookup } from '../node-form/node-type';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

/**
 * Returns a function that finds the node in `held` that corresponds to one in `graph`. It has the same type and id. If
 * one of the two has no id, it has the same name, unless that node already corresponds to another one by its id.
 */
export function heldNodesFinder(
  graph: WorkflowGraph,
  held: WorkflowGraph | null | undefined,
): (node: GraphNode) => GraphNode | undefined {
  const heldOfType = ({ type }: GraphNode) => (held?.nodes ?? []).filter((each) => each.type === type);
  // Ids and names are compared as texts, because a file may contain numbers.
  const isHeld = (node: GraphNode) => heldOfType(node).some((each) => textOf(each.id) === textOf(node.id));
  const matchedIds = new Set(
    graph.nodes.filter((node) => textOf(node.id) && isHeld(node)).map(({ id }) => textOf(id)),
  );

  return (node) =>
    heldOfType(node).find((each) => {
      const [id, heldId] = [textOf(node.id), textOf(each.id)];
      if (id && heldId) return id === heldId;
      return textOf(node.name) !== '' && textOf(node.name) === textOf(each.name) && !matchedIds.has(heldId);
    });
}

/**
 * Adds a version to nodes without one: that of the corresponding node in `held`, or for a new node the current version
 * of its type. If the node in `held` has no version, none is added.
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
