import type { GraphNode, WorkflowGraph } from './workflow-graph';

let counted = 0;

/** `source` has no `randomUUID` on a page that the browser does not count as secure. */
export function makeNodeId(source: { randomUUID?: () => string } = crypto): string {
  if (source.randomUUID) return source.randomUUID();
  counted += 1;
  return `node-${counted}-${counted * 2654435761}`;
}

/**
 * Gives an id to every node that has none, or one that an earlier node has. It writes into the graph that it is
 * handed: the same graph must always give the same cards, or each drawing would throw all of them away.
 */
export function ensureIds({ nodes }: WorkflowGraph): void {
  const taken = new Set<string>();
  for (const node of nodes as readonly { -readonly [Key in keyof GraphNode]: GraphNode[Key] }[]) {
    if (typeof node.id !== 'string' || node.id === '' || taken.has(node.id)) {
      do node.id = makeNodeId();
      while (taken.has(node.id));
    }
    taken.add(node.id);
  }
}
