import { viewportScaleOf } from './canvas-size';
import { CORNERS, EDGES, type Handle, handleSigns, isCorner, type Point, type Size } from './geometry';
import { edgeHandlesShown } from './image-layer-rules';
import type { Layer, ToolMode } from './layer';

export interface WantedHandle {
  handle: Handle;
  /** The direction of the bar for the handle of an edge. */
  shape: 'corner' | 'across' | 'down';
  /** The centre of the handle within the layer's box: 0 is the left or top side, 1 the right or bottom one. */
  at: Point;
  cursor: string;
}

/**
 * The handles of a selected layer in the order in which they are drawn. `marksScale` is below 1 if handles are drawn
 * larger than usual. A layer must then be larger too, to have room for them.
 */
export function handlesOf(layer: Layer, toolMode: ToolMode, marksScale = 1): readonly WantedHandle[] {
  if (!frameShownOf(layer, toolMode) || layer.type === 'DRAWING') return [];
  const hasEdges = layer.type === 'IMAGE' && edgeHandlesShown({ ...layer, scale: layer.scale * marksScale });
  const handles = hasEdges ? [...EDGES, ...CORNERS] : CORNERS;
  return handles.map((handle) => ({
    handle,
    shape: isCorner(handle) ? 'corner' : handle === 'n' || handle === 's' ? 'across' : 'down',
    at: shareOf(handle),
    cursor: resizeCursor(handle, layer.rotation),
  }));
}

export function frameShownOf(layer: Layer, toolMode: ToolMode): boolean {
  const showsSomething =
    layer.type === 'DRAWING' ? layer.contentBounds !== undefined : layer.type !== 'UNKNOWN';
  return layer.isVisible && showsSomething && toolMode !== 'DRAWING' && toolMode !== 'CANVAS';
}

const SMALLEST_MARKS_ZOOM = 50;

/**
 * The marks of a selected layer are its frame and its handles. They are scaled with the canvas, but not below 50%. At a
 * smaller zoom, for example of a large photo, they keep their size on the screen, so that they can still be clicked.
 * Returns the factor for the layer's scale, from which `handleSizesOf` calculates the sizes.
 */
export function marksScaleOf(canvasZoom: number): number {
  return Math.min(1, viewportScaleOf(canvasZoom) / viewportScaleOf(SMALLEST_MARKS_ZOOM));
}

export interface HandleSizes {
  frameLine: number;
  handleLine: number;
  edgeRadius: number;
  corner: number;
  edge: Size;
}

/** The sizes are in the layer's own units, so that handles look equally large at every scale of the layer. */
export function handleSizesOf(scale: number): HandleSizes {
  return {
    frameLine: 2 / scale,
    handleLine: 2 / scale,
    edgeRadius: 5 / scale,
    corner: 16 / scale,
    edge: { width: 28 / scale, height: 10 / scale },
  };
}

export function handleBoxOf({ shape }: Pick<WantedHandle, 'shape'>, { corner, edge }: HandleSizes): Size {
  if (shape === 'corner') return { width: corner, height: corner };
  return shape === 'across' ? edge : { width: edge.height, height: edge.width };
}

/** The handles for resizing the canvas. The corners come last, so that they are on top. */
export const CANVAS_HANDLES: readonly Handle[] = [...EDGES, ...CORNERS];

export function canvasHandleAt(handle: Handle, { width, height }: Size): Point {
  const share = shareOf(handle);
  return { x: share.x * width, y: share.y * height };
}

export function canvasHandleCursor(handle: Handle): string {
  return resizeCursor(handle, 0);
}

function shareOf(handle: Handle): Point {
  const signs = handleSigns(handle);
  return { x: (signs.x + 1) / 2, y: (signs.y + 1) / 2 };
}

const CLOCKWISE = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'] as const;
const CURSORS = ['ns-resize', 'nesw-resize', 'ew-resize', 'nwse-resize'] as const;

/** The cursor for the direction in which a handle moves on the screen. */
function resizeCursor(handle: Handle, rotation: number): string {
  const eighths = CLOCKWISE.indexOf(handle) + Math.round(rotation / 45);
  return CURSORS[((eighths % 4) + 4) % 4]!;
}
