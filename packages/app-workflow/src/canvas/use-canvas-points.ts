import { toCanvasPoint, type Point } from '@velmora/core/workflow/graph/canvas-view';
import { CARD } from '@velmora/core/workflow/layout/card-sizing';
import { useReactFlowStoreApi } from '@xyflow/react';
import { useState } from 'react';

export interface CanvasPoints {
  /** Converts a point of the window to one of the canvas. */
  at(point: Point): Point;
  /** Returns the position for a card in the middle of the visible canvas. */
  inMiddle(): Point;
}

/** The current view is read at each call. */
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
