import type { CanvasCard, CanvasEdge } from '@velmora/core/workflow/graph/canvas-cards';
import { handleId, readHandle, type HandleMode } from '@velmora/core/workflow/graph/canvas-handles';
import { MAIN } from '@velmora/core/workflow/graph/workflow-graph';
import { handleCounts } from '../nodes/handle-counts';

/**
 * Makes every connection start and end at an output and an input that its cards have. The graph may name others: a merge
 * may have lost an input since, and a node of an unknown type is shown with one output. Without this, such a connection
 * would still be saved and run, but nobody could see or remove it.
 */
export function withDrawnEnds(
  edges: readonly CanvasEdge[],
  cards: readonly CanvasCard[],
): readonly CanvasEdge[] {
  const counts = new Map(cards.map((card) => [card.id, handleCounts(card)]));
  return edges.flatMap((edge) => {
    const sourceHandle = drawnHandle(edge.sourceHandle, 'outputs', counts.get(edge.source)?.outputs);
    const targetHandle = drawnHandle(edge.targetHandle, 'inputs', counts.get(edge.target)?.inputs);
    if (sourceHandle === null || targetHandle === null) return [];
    const isSame = sourceHandle === edge.sourceHandle && targetHandle === edge.targetHandle;
    return isSame ? edge : { ...edge, sourceHandle, targetHandle };
  });
}

function drawnHandle(handle: string, side: HandleMode, count = 0): string | null {
  const { type, index } = readHandle(handle);
  if (type === MAIN && index >= 0 && index < count) return handle;
  return count > 0 ? handleId(side, Math.min(Math.max(index, 0), count - 1)) : null;
}
