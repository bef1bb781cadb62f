import { hasErrorOutput, inputCount, outputCount } from '@velmora/core/workflow/canvas/inputs-and-outputs';
import type { CanvasCard } from '@velmora/core/workflow/graph/canvas-cards';
import type { HandleCounts } from '@velmora/core/workflow/layout/card-sizing';

/** Returns the number of inputs and outputs of a card. A note has none, and a trigger has no input. */
export function handleCounts({
  type: kind,
  data: { node, type },
}: Pick<CanvasCard, 'type' | 'data'>): HandleCounts {
  if (kind === 'sticky') return { inputs: 0, outputs: 0 };
  return {
    inputs: kind === 'trigger' ? 0 : inputCount(type, node.parameters),
    outputs: outputCount(type) + (hasErrorOutput(node) ? 1 : 0),
  };
}
