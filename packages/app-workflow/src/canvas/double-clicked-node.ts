import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';

/** Returns the node on whose card an event has happened. Buttons on the card and its toolbar don't count. */
export function doubleClickedNode(target: EventTarget | null, { nodes }: WorkflowGraph): GraphNode | null {
  if (!(target instanceof Element)) return null;
  const card = target.closest<HTMLElement>('.react-flow__node');
  const tool = target.closest('button, .wf-tools');
  if (!card || (tool && card.contains(tool))) return null;
  return nodes.find(({ id }) => id === card.dataset.id) ?? null;
}
