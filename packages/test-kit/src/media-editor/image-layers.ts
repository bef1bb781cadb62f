import {
  middleOf,
  type Point,
  type Size,
  turnedPoint,
} from '@velmora/core/media-editor/image-editor/geometry';
import {
  type DrawingLayer,
  type ImageLayer,
  type Layer,
  NEW_LAYER,
  type TextLayer,
} from '@velmora/core/media-editor/image-editor/layer';
import { layerBoxOf, NO_TEXT_BOX } from '@velmora/core/media-editor/image-editor/layer-box';
import { TEXT_DEFAULTS } from '@velmora/core/media-editor/image-editor/text-layer';

export function pictureLayer(changes: Partial<ImageLayer> = {}): ImageLayer {
  const place = { x: 100, y: 50, width: 200, height: 100 };
  return { id: 'picture', type: 'IMAGE', ...NEW_LAYER, src: '/a.png', ...place, ...changes };
}

export function textLayer(changes: Partial<TextLayer> = {}): TextLayer {
  const words = { content: '<p>茶</p>', textAlign: 'left', ...TEXT_DEFAULTS } as const;
  return { id: 'text', type: 'TEXT', ...NEW_LAYER, ...words, x: 10, y: 20, ...changes };
}

/** A drawing layer with one line of width 10 through the points. */
export function drawingLayer(points: readonly number[], changes: Partial<DrawingLayer> = {}): DrawingLayer {
  const lines = points.length === 0 ? [] : [{ points, width: 10, colour: '#000000', isEraser: false }];
  return { id: 'drawing', type: 'DRAWING', ...NEW_LAYER, x: 0, y: 0, lines, ...changes };
}

/** Converts a point from the layer's own coordinates to those of the canvas. */
export function drawnPoint(layer: Layer, own: Point, canvasSize: Size): Point {
  const middle = middleOf(layerBoxOf(layer, canvasSize, NO_TEXT_BOX)!);
  const scaled = {
    x: middle.x + layer.scale * (own.x + layer.x - middle.x),
    y: middle.y + layer.scale * (own.y + layer.y - middle.y),
  };
  return turnedPoint(scaled, middle, layer.rotation);
}

export function drawnPoints(layer: DrawingLayer, canvasSize: Size): Point[] {
  return layer.lines.flatMap(({ points }) =>
    points.flatMap((x, at) => (at % 2 ? [] : [drawnPoint(layer, { x, y: points[at + 1]! }, canvasSize)])),
  );
}
