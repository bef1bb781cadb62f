import { type Bounds, type Box, middleOf, type Point, type Size, turnedBox, turnedPoint } from './geometry';
import type { Layer, TextBoxOf } from './layer';

/** Used where texts cannot be measured. A text layer then has no box. */
export const NO_TEXT_BOX: TextBoxOf = () => null;

/**
 * The layer's own box, around whose centre it is scaled and rotated. Null if it has none. An empty drawing has the
 * whole canvas as its box.
 */
export function layerBoxOf(layer: Layer, canvasSize: Size, textBox: TextBoxOf): Box | null {
  return contentBoxOf(layer, textBox) ?? (layer.type === 'DRAWING' ? { x: 0, y: 0, ...canvasSize } : null);
}

export const layerMiddleOf = middleOf;

/** The box without rotation around the visible layer. Null if it is empty or cannot be measured. */
export function layerBounds(layer: Layer, textBox: TextBoxOf): Bounds | null {
  const box = contentBoxOf(layer, textBox);
  return box && turnedBox(box, layer.scale, layer.rotation);
}

/** Converts a position on the canvas to the layer's own coordinates. */
export function layerPointOf(canvasX: number, canvasY: number, layer: Layer, canvasSize: Size): Point {
  const box = layerBoxOf(layer, canvasSize, NO_TEXT_BOX) ?? { x: layer.x, y: layer.y, width: 0, height: 0 };
  const middle = middleOf(box);
  const unturned = turnedPoint({ x: canvasX, y: canvasY }, middle, -layer.rotation);
  return {
    x: middle.x + (unturned.x - middle.x) / layer.scale - layer.x,
    y: middle.y + (unturned.y - middle.y) / layer.scale - layer.y,
  };
}

/** The `x` and `y` with which the layer's box is at `box`. Null for an unknown type of layer. */
export function layerPlaceOf(layer: Layer, box: Point): Point | null {
  if (layer.type === 'UNKNOWN') return null;
  if (layer.type !== 'DRAWING') return { x: box.x, y: box.y };
  const content = layer.contentBounds;
  return content ? { x: box.x - content.x, y: box.y - content.y } : null;
}

function contentBoxOf(layer: Layer, textBox: TextBoxOf): Box | null {
  const { x, y } = layer;
  switch (layer.type) {
    case 'IMAGE':
      return { x, y, width: layer.width, height: layer.height };
    case 'TEXT': {
      const size = textBox(layer.id);
      return size && { x, y, width: size.width, height: size.height };
    }
    case 'DRAWING': {
      const content = layer.contentBounds;
      return content ? { ...content, x: content.x + x, y: content.y + y } : null;
    }
    case 'UNKNOWN':
      return null;
  }
}
