import type { GraphNode, WorkflowGraph } from './workflow-graph';

let counted = 0;

/** `randomUUID` is missing if the browser considers the page insecure. */
export function makeNodeId(source: { randomUUID?: () => string } = crypto): string {
  if (source.randomUUID) return source.randomUUID();
  counted += 1;
  return `node-${counted}-${counted * 2654435761}`;
}

/**
 * React Flow uses ids in CSS selectors without escaping them. These characters would cause an error, and an id from a
 * file may contain any.
 */
const BREAKS_SELECTOR = /["\\\n\r\f]/;

/** Whether the canvas can use this id. */
export const isUsableId = (id: unknown): id is string =>
  typeof id === 'string' && id !== '' && !BREAKS_SELECTOR.test(id);

/**
 * Gives a new id to every node whose id is missing, invalid or used by an earlier node. It changes the given graph, so
 * that the same graph always has the same ids. Otherwise all cards would be created again at each render.
 */
export function ensureIds({ nodes }: WorkflowGraph): void {
  const usedIds = new Set<string>();
  for (const node of nodes as readonly { -readonly [Key in keyof GraphNode]: GraphNode[Key] }[]) {
    if (!isUsableId(node.id) || usedIds.has(node.id)) {
      do node.id = makeNodeId();
      while (usedIds.has(node.id));
    }
    usedIds.add(node.id);
  }
}
