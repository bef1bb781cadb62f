export interface Point {
  x: number;
  y: number;
}

/** The position and the zoom of the canvas. */
export interface CanvasView extends Point {
  zoom: number;
}

/** Converts a point of the window to a point of the canvas. `element` is the position of the canvas in the window. */
export function toCanvasPoint(
  point: Point,
  view: CanvasView,
  element: Pick<DOMRectReadOnly, 'left' | 'top'>,
): Point {
  return {
    x: (point.x - element.left - view.x) / view.zoom,
    y: (point.y - element.top - view.y) / view.zoom,
  };
}
