import { hasErrorLine, inputLineCount, outputLineCount } from '@velmora/core/workflow/canvas/node-lines';
import type { CanvasCard } from '@velmora/core/workflow/graph/canvas-cards';
import type { LineCounts } from '@velmora/core/workflow/layout/card-sizing';

/** Returns the number of inputs and outputs of a card. A note has none, and a trigger has no input. */
export function handleCounts({
  type: kind,
  data: { node, type },
}: Pick<CanvasCard, 'type' | 'data'>): LineCounts {
  if (kind === 'sticky') return { inputs: 0, outputs: 0 };
  return {
    inputs: kind === 'trigger' ? 0 : inputLineCount(type, node.parameters),
    outputs: outputLineCount(type) + (hasErrorLine(node) ? 1 : 0),
  };
}
