import type { Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import { createListeners } from '@velmora/core/async/listeners';
import { createContext, use } from 'react';

/** Where the canvas stands on its stage. A stage pixel counts from the top left corner of the stage. */
export interface StageViewport {
  /** Of the stage, in stage pixels. */
  size: Size;
  /** The stage pixel at which the top left corner of the canvas stands. */
  offset: Point;
  /** Stage pixels for each canvas unit. */
  scale: number;
}

/** Of a stage that has not been placed yet. */
export const NOT_PLACED: StageViewport = { size: { width: 0, height: 0 }, offset: { x: 0, y: 0 }, scale: 1 };

/** Turns points of the window into points of the canvas and back. */
export interface StageGeometry {
  /** `content`: the element in which the stage draws. */
  place(viewport: StageViewport, content: HTMLElement): void;
  /** The same object until the next placement. */
  viewport(): StageViewport;
  /** Calls after every placement. Returns what unsubscribes. */
  subscribe(listener: () => void): () => void;
  toCanvas(client: Point): Point;
  toClient(point: Point): Point;
}

export function createStageGeometry(): StageGeometry {
  const listeners = createListeners();
  let placed = NOT_PLACED;
  let content: HTMLElement | null = null;
  /** Read at each question: any box around the stage may have scrolled. */
  const corner = (): Point => content?.getBoundingClientRect() ?? NOT_PLACED.offset;
  return {
    place(viewport, element) {
      placed = viewport;
      content = element;
      listeners.tell();
    },
    viewport: () => placed,
    subscribe: listeners.on,
    toCanvas(client) {
      const { x, y } = corner();
      const { offset, scale } = placed;
      return { x: (client.x - x - offset.x) / scale, y: (client.y - y - offset.y) / scale };
    },
    toClient(point) {
      const { x, y } = corner();
      const onStage = stagePointOf(placed, point);
      return { x: x + onStage.x, y: y + onStage.y };
    },
  };
}

/** The stage pixel of a point of the canvas, for the stage's own hit test. */
export function stagePointOf({ offset, scale }: StageViewport, { x, y }: Point): Point {
  return { x: x * scale + offset.x, y: y * scale + offset.y };
}

export const StageGeometryContext = createContext<StageGeometry | null>(null);

/** Of the canvas area around the component. */
export function useStageGeometry(): StageGeometry {
  const geometry = use(StageGeometryContext);
  if (!geometry) throw new Error('A part of the canvas area is drawn outside it.');
  return geometry;
}
