import { toCanvasPoint, type Point } from '@velmora/core/workflow/graph/canvas-view';
import { useReactFlowStoreApi } from '@xyflow/react';
import { useState } from 'react';

export interface CanvasPoints {
  /** The canvas point under a point of the window. */
  at(point: Point): Point;
  /** The middle of what is seen of the canvas. */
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
        return at({ x: left + width / 2, y: top + height / 2 });
      },
    };
  });
  return points;
}
