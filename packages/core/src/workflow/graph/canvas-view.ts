export interface Point {
  x: number;
  y: number;
}

/** How far the canvas was moved, and how far it is zoomed in. */
export interface CanvasView extends Point {
  zoom: number;
}

/** The canvas point under a point of the window. `element` is where the canvas itself stands in the window. */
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
