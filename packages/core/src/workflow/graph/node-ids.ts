import type { GraphNode, WorkflowGraph } from './workflow-graph';

let counted = 0;

/** `source` has no `randomUUID` on a page that the browser does not count as secure. */
export function makeNodeId(source: { randomUUID?: () => string } = crypto): string {
  if (source.randomUUID) return source.randomUUID();
  counted += 1;
  return `node-${counted}-${counted * 2654435761}`;
}

/** React Flow puts ids into selectors unescaped. A file may hold any text as an id, and one of these would throw. */
const BREAKS_SELECTOR = /["\\\n\r\f]/;

/** Whether a canvas can know a node by this id. */
export const isUsableId = (id: unknown): id is string =>
  typeof id === 'string' && id !== '' && !BREAKS_SELECTOR.test(id);

/**
 * Gives an id to every node that has none, one that an earlier node has, or one that the canvas cannot find its card by.
 * It writes into the graph that it is handed: the same graph must always give the same cards, or each drawing would
 * throw all of them away.
 */
export function ensureIds({ nodes }: WorkflowGraph): void {
  const taken = new Set<string>();
  for (const node of nodes as readonly { -readonly [Key in keyof GraphNode]: GraphNode[Key] }[]) {
    if (!isUsableId(node.id) || taken.has(node.id)) {
      do node.id = makeNodeId();
      while (taken.has(node.id));
    }
    taken.add(node.id);
  }
}
