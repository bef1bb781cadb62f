import {
  type Axis,
  type Box,
  type Corner,
  distanceBetween,
  drawnSize,
  type Edge,
  handleSigns,
  lengthOn,
  middleOf,
  type Point,
  type Size,
  turnedPoint,
} from './geometry';
import type { ImageLayer, Layer, LayerChanges, TextBoxOf } from './layer';
import { scaledCut } from './image-layer-rules';
import { layerBoxOf, layerPlaceOf, NO_TEXT_BOX } from './layer-box';
import { scaleSnapOf, type SnapTargets } from './scale-snap';
import { guideAt, guideTypeOf, NO_GUIDES, resizeSnap, type SnapGuides } from './snapping';

export interface ResizeStep extends SnapGuides {
  changes: LayerChanges;
  /** The visible size in whole canvas units. */
  dimensions: Size;
}

/** The smallest visible side of a resized layer. */
const MIN_SIDE = 20;

/** The size that a text layer is assumed to have while it is resized. */
const TEXT_RESIZE_BOX: Size = { width: 200, height: 50 };

export function resizeStartLayerBox(layer: Layer, canvasSize: Size): Box {
  return (
    layerBoxOf(layer, canvasSize, NO_TEXT_BOX) ?? {
      x: layer.x,
      y: layer.y,
      ...TEXT_RESIZE_BOX,
    }
  );
}

/** The state when the drag of an edge begins. The other three edges do not move. */
export interface EdgeResizeStart {
  layer: ImageLayer;
  pointer: Point;
}

export function edgeResizeStep(
  { layer, pointer: pressed }: EdgeResizeStart,
  edge: Edge,
  pointer: Point,
  targets: SnapTargets,
  canvasSize: Size,
  snapDistance: number | null,
): ResizeStep {
  const signs = handleSigns(edge);
  const axis: Axis = signs.x === 0 ? 'y' : 'x';
  const sign = signs[axis];
  const length = lengthOn[axis];

  const half = (layer[length] * layer.scale) / 2;
  const middle = layer[axis] + layer[length] / 2;
  const fixedEdge = middle - sign * half;
  const pulled = middle + sign * half + pointer[axis] - pressed[axis];
  const snap = resizeSnap(pulled, targets[axis], canvasSize, snapDistance);

  const wanted = sign * (pulled + (snap?.delta ?? 0) - fixedEdge);
  const drawnSide = Math.max(MIN_SIDE, wanted);
  const side = drawnSide / layer.scale;
  const place = fixedEdge + (sign * drawnSide) / 2 - side / 2;
  const resized = { width: layer.width, height: layer.height, [length]: side };
  return {
    changes: { ...resized, x: layer.x, y: layer.y, [axis]: place, ...scaledCut(layer, resized) },
    dimensions: drawnSize(resized, layer.scale),
    ...(snap && wanted >= MIN_SIDE ? guideAt(axis, snap.guide) : NO_GUIDES),
  };
}

/** The state when the drag of a corner begins. The opposite corner does not move, and the proportions are kept. */
export interface CornerResizeStart {
  layer: Layer;
  box: Box;
  sign: Point;
  anchor: Point;
  diagonal: number;
}

export function cornerResizeStart(
  layer: Layer,
  corner: Corner,
  pointer: Point,
  canvasSize: Size,
): CornerResizeStart {
  const box = resizeStartLayerBox(layer, canvasSize);
  const sign = handleSigns(corner);
  const middle = middleOf(box);
  const anchor = {
    x: middle.x - (sign.x * box.width * layer.scale) / 2,
    y: middle.y - (sign.y * box.height * layer.scale) / 2,
  };
  return { layer, box, sign, anchor, diagonal: distanceBetween(pointer, anchor) };
}

/** Null if the drag began at the opposite corner, because no scale can be calculated from there. */
export function cornerResizeStep(
  { layer, box, sign, anchor, diagonal }: CornerResizeStart,
  pointer: Point,
  targets: SnapTargets,
  canvasSize: Size,
  snapDistance: number | null,
): ResizeStep | null {
  if (diagonal < 1) return null;
  const least = Math.max(MIN_SIDE / box.width, MIN_SIDE / box.height);
  const pulled = Math.max(least, (layer.scale * distanceBetween(pointer, anchor)) / diagonal);
  const snap =
    snapDistance === null
      ? null
      : scaleSnapOf(pulled, { anchor, sign, size: box }, targets, MIN_SIDE, snapDistance);
  const scale = snap ? Math.max(least, snap.scale) : pulled;

  const corner = {
    x: anchor.x + (sign.x * box.width * scale) / 2 - box.width / 2,
    y: anchor.y + (sign.y * box.height * scale) / 2 - box.height / 2,
  };
  return {
    changes: { scale, ...(layerPlaceOf(layer, corner) ?? corner) },
    dimensions: drawnSize(box, scale),
    ...(snap
      ? guideAt(snap.axis, { position: snap.target, type: guideTypeOf(snap.target, canvasSize) })
      : NO_GUIDES),
  };
}

/**
 * The centre and the rotation of a layer when the drag begins. The new size is calculated as if the layer were not
 * rotated. This moves the centre of the rotation, so the layer is then shifted to keep the opposite side in its place.
 */
export interface LayerFrame {
  middle: Point;
  rotation: number;
}

export function layerFrameOf(box: Box, rotation: number): LayerFrame {
  return { middle: middleOf(box), rotation };
}

export function pointerInLayerFrame({ middle, rotation }: LayerFrame, at: Point): Point {
  return turnedPoint(at, middle, -rotation);
}

/** Runs `step` as if the layer were not rotated, and moves the result to its place on the rotated layer. */
export function turnedResizeStep<Step extends { box: Box }>(
  frame: LayerFrame,
  at: Point,
  step: (pointer: Point) => Step | null,
): Step | null {
  const stepped = step(pointerInLayerFrame(frame, at));
  if (!stepped) return null;
  const middle = middleOf(stepped.box);
  const turned = turnedPoint(middle, frame.middle, frame.rotation);
  const box = {
    ...stepped.box,
    x: stepped.box.x + (turned.x - middle.x),
    y: stepped.box.y + (turned.y - middle.y),
  };
  return { ...stepped, box };
}

export interface BoxedStep extends ResizeStep {
  layer: Layer;
  box: Box;
}

/** The step with the resized layer and its box. Null if there is no step or no box. */
export function boxedStep(
  layer: Layer,
  stepped: ResizeStep | null,
  canvasSize: Size,
  textBox: TextBoxOf,
): BoxedStep | null {
  if (!stepped) return null;
  const resized = { ...layer, ...stepped.changes } as Layer;
  const box = layerBoxOf(resized, canvasSize, textBox);
  return box && { ...stepped, layer: resized, box };
}
