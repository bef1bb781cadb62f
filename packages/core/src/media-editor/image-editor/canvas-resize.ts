import { type AspectRatioMode, effectiveAspectRatio, MIN_CANVAS_SIZE } from './canvas-size';
import { movedDrawing } from './drawing';
import { type Bounds, type Handle, handleSigns, isCorner, type Point, type Size } from './geometry';
import type { Layer, SnapGuide, TextBoxOf } from './layer';
import { layerBounds } from './layer-box';

export interface CanvasResizeStart {
  size: Size;
  /** Width divided by height. Null if the proportions may change. */
  ratio: number | null;
  layers: readonly Layer[];
  bounds: readonly Bounds[];
}

export interface CanvasResizeStep {
  size: Size;
  layers: readonly Layer[];
  guidesX: readonly SnapGuide[];
  guidesY: readonly SnapGuide[];
}

export function canvasResizeStart(
  size: Size,
  mode: AspectRatioMode,
  layers: readonly Layer[],
  textBox: TextBoxOf,
): CanvasResizeStart {
  const visible = layers.filter(({ isVisible }) => isVisible);
  return {
    size,
    ratio: effectiveAspectRatio(mode),
    layers,
    bounds: visible.flatMap((layer) => layerBounds(layer, textBox) ?? []),
  };
}

/**
 * The canvas after one of its handles was moved by `dx` and `dy`. With a left or top handle all layers are moved too,
 * so that they keep their place on the screen.
 */
export function canvasResizeStep(
  start: CanvasResizeStart,
  handle: Handle,
  dx: number,
  dy: number,
  snapDistance: number | null,
): CanvasResizeStep {
  const signs = handleSigns(handle);
  const pulled = {
    width: limitedSide(start.size.width + signs.x * dx),
    height: limitedSide(start.size.height + signs.y * dy),
  };
  const { width, height } =
    start.ratio === null ? pulled : sizeWithRatio(start.size, start.ratio, handle, pulled);

  const snapDistanceOn = (sign: number) => (sign === 0 ? null : snapDistance);
  const sidesX = start.bounds.flatMap(({ left, right }) => (signs.x > 0 ? [right, left] : [left, right]));
  const sidesY = start.bounds.flatMap(({ top, bottom }) => (signs.y > 0 ? [bottom, top] : [top, bottom]));
  const snappedX = snappedLength(width, start.size.width, signs.x, sidesX, snapDistanceOn(signs.x));
  const snappedY = snappedLength(height, start.size.height, signs.y, sidesY, snapDistanceOn(signs.y));

  const size = { width: snappedX?.length ?? width, height: snappedY?.length ?? height };
  const offset = {
    x: signs.x < 0 ? size.width - start.size.width : 0,
    y: signs.y < 0 ? size.height - start.size.height : 0,
  };
  return {
    size,
    layers: start.layers.map((layer) => movedLayer(layer, offset, start.size, size)),
    guidesX: snappedX ? [{ position: snappedX.guide, type: 'layer' }] : [],
    guidesY: snappedY ? [{ position: snappedY.guide, type: 'layer' }] : [],
  };
}

function limitedSide(side: number): number {
  return Math.max(MIN_CANVAS_SIZE, Math.round(side));
}

function sizeWithRatio(start: Size, ratio: number, handle: Handle, pulled: Size): Size {
  if (isCorner(handle)) {
    const scaleX = pulled.width / start.width;
    const scaleY = pulled.height / start.height;
    const width = limitedSide(start.width * (Math.abs(scaleX - 1) > Math.abs(scaleY - 1) ? scaleX : scaleY));
    return { width, height: limitedSide(width / ratio) };
  }
  return handle === 'n' || handle === 's'
    ? { width: limitedSide(pulled.height * ratio), height: pulled.height }
    : { width: pulled.width, height: limitedSide(pulled.width / ratio) };
}

const ROUNDING_ERROR = 1e-6;

/**
 * The length at which the moved side touches a side of a layer, and the position of the guide line. `sides` are
 * measured from the original canvas.
 */
function snappedLength(
  length: number,
  startLength: number,
  sign: number,
  sides: readonly number[],
  distance: number | null,
): { length: number; guide: number } | null {
  if (distance === null) return null;
  let nearest: number | null = null;
  let nearestDistance = distance;
  for (const side of sides) {
    // The position of a layer may be a fraction of a pixel, but not the size of the canvas. It is rounded so that the
    // canvas ends within the layer, and not in a gap beside it.
    const reaching = Math.floor((sign > 0 ? side : startLength - side) + ROUNDING_ERROR);
    const away = Math.abs(reaching - length);
    if (reaching < MIN_CANVAS_SIZE || away >= nearestDistance) continue;
    nearest = reaching;
    nearestDistance = away;
  }
  // A left or top handle moves the origin of the canvas, so the guide line is at 0.
  return nearest === null ? null : { length: nearest, guide: sign > 0 ? nearest : 0 };
}

function movedLayer(layer: Layer, offset: Point, startSize: Size, size: Size): Layer {
  if (layer.type === 'DRAWING') return movedDrawing(layer, offset, startSize, size);
  if (offset.x === 0 && offset.y === 0) return layer;
  return { ...layer, x: layer.x + offset.x, y: layer.y + offset.y };
}
