import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';

/** The node on whose card a double click landed. A button on the card, or its row of tools, opens nothing. */
export function doubleClickedNode(target: EventTarget | null, { nodes }: WorkflowGraph): GraphNode | null {
  if (!(target instanceof Element)) return null;
  const card = target.closest<HTMLElement>('.react-flow__node');
  const tool = target.closest('button, .wf-tools');
  if (!card || (tool && card.contains(tool))) return null;
  return nodes.find(({ id }) => id === card.dataset.id) ?? null;
}
