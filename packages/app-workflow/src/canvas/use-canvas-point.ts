import { toCanvasPoint, type Point } from '@velmora/core/workflow/graph/canvas-view';
import { CARD } from '@velmora/core/workflow/layout/card-sizing';
import { useReactFlowStoreApi } from '@xyflow/react';
import { useState } from 'react';

export interface CanvasPoints {
  /** The canvas point under a point of the window. */
  at(point: Point): Point;
  /** Where a card stands in the middle of what is seen of the canvas. */
  inMiddle(): Point;
}

/** Reads the view at the moment of each call. */
export function useCanvasPoints(): CanvasPoints {
  const { optionsStore, viewportStore } = useReactFlowStoreApi();
  const [points] = useState((): CanvasPoints => {
    const place = () => optionsStore.getState().domNode?.getBoundingClientRect() ?? new DOMRect();
    const at = (point: Point) => {
      const [x, y, zoom] = viewportStore.getState().transform;
      return toCanvasPoint(point, { x, y, zoom }, place());
    };
    return {
      at,
      inMiddle() {
        const { left, top, width, height } = place();
        const { x, y } = at({ x: left + width / 2, y: top + height / 2 });
        return { x: x - CARD.width / 2, y: y - CARD.height / 2 };
      },
    };
  });
  return points;
}
