import type { Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import { createListeners } from '@velmora/core/async/listeners';

/** The position of the canvas on its stage. Stage pixels start at the top left corner of the stage. */
export interface StageViewport {
  /** The size of the stage in stage pixels. */
  size: Size;
  /** The position of the canvas's top left corner in stage pixels. */
  offset: Point;
  /** The number of stage pixels for each canvas unit. */
  scale: number;
}

/** The value until the stage has a position. */
export const NOT_PLACED: StageViewport = { size: { width: 0, height: 0 }, offset: { x: 0, y: 0 }, scale: 1 };

/** Converts points of the window to points of the canvas, and back. */
export interface StageGeometry {
  /** `content` is the element in which the stage draws. */
  place(viewport: StageViewport, content: HTMLElement): void;
  /** Returns the same object until the position changes. */
  viewport(): StageViewport;
  /** Calls the listener after every change of the position. Returns the function that unsubscribes. */
  subscribe(listener: () => void): () => void;
  toCanvas(client: Point): Point;
  toClient(point: Point): Point;
}

export function createStageGeometry(): StageGeometry {
  const listeners = createListeners();
  let placed = NOT_PLACED;
  let content: HTMLElement | null = null;
  /** The position is read each time, because any element around the stage may have scrolled. */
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

/** Converts a point of the canvas to stage pixels, for the stage's own hit test. */
export function stagePointOf({ offset, scale }: StageViewport, { x, y }: Point): Point {
  return { x: x * scale + offset.x, y: y * scale + offset.y };
}
