import {
  type Box,
  type Corner,
  distanceBetween,
  handleSigns,
  clamp,
  lengthOn,
  type Point,
  type Size,
} from './geometry';
import { scaleSnapOf } from './scale-snap';
import { canvasTargets, guideAt, guideTypeOf, NO_GUIDES, type SnapGuides } from './snapping';

/**
 * The state when the scaling of a text begins. Scaling changes the font sizes, and the opposite corner does not move.
 */
export interface TextScaleStart {
  corner: Corner;
  /** The box when the drag began. */
  box: Box;
  /** The part of each side that does not depend on the font size, such as the margin. */
  fixed: Size;
}

export interface TextScaleStep extends SnapGuides {
  /** Relative to the font sizes when the drag began. */
  factor: number;
  size: Size;
}

export interface TextSnap {
  canvasSize: Size;
  distance: number;
  /** The positions of the other visible layers. */
  others: readonly Point[];
}

/** A side does not snap if it would get shorter than this. */
const MIN_SNAPPED_SIDE_PX = 20;

/** `sizeAt` measures the text at a factor. Null if it cannot be measured. */
export function textScaleOf(
  start: TextScaleStart,
  pointer: Point,
  snap: TextSnap | null,
  sizeAt: (factor: number) => Size | null,
): TextScaleStep | null {
  const { corner, box } = start;
  const pointerFactor = distanceBetween(pointer, anchorOf(corner, box)) / Math.hypot(box.width, box.height);
  const snapped = snap && snappedStep(start, pointerFactor, snap, sizeAt);
  if (snapped) return snapped;
  const size = sizeAt(pointerFactor);
  return size && { factor: pointerFactor, size, ...NO_GUIDES };
}

/** Null if no side is near a position to which it can snap. */
function snappedStep(
  { corner, box, fixed }: TextScaleStart,
  pointerFactor: number,
  { canvasSize, distance, others }: TextSnap,
  sizeAt: (factor: number) => Size | null,
): TextScaleStep | null {
  const anchor = anchorOf(corner, box);
  const sign = handleSigns(corner);
  const canvas = canvasTargets(canvasSize);
  const targets = {
    x: [...canvas.x, ...others.map(({ x }) => x)],
    y: [...canvas.y, ...others.map(({ y }) => y)],
  };
  const scaled = { anchor, sign, size: box, fixed };
  const found = scaleSnapOf(pointerFactor, scaled, targets, MIN_SNAPPED_SIDE_PX, distance);
  const size = found && sizeAt(found.scale);
  if (!size) return null;
  // Font sizes are whole pixels, so the measured box may still not reach the target.
  const { scale, target, axis } = found;
  const edge = anchor[axis] + sign[axis] * size[lengthOn[axis]];
  if (Math.abs(edge - target) >= distance) return null;
  const guide = { position: target, type: guideTypeOf(target, canvasSize) };
  return { factor: scale, size, ...guideAt(axis, guide) };
}

/** The corner that does not move. */
function anchorOf(corner: Corner, { x, y, width, height }: Box): Point {
  const sign = handleSigns(corner);
  return { x: sign.x > 0 ? x : x + width, y: sign.y > 0 ? y : y + height };
}

/** The new top left corner of the text when the opposite corner stays in its place. */
export function scaledTextPlace({ corner, box }: TextScaleStart, size: Size): Point {
  const sign = handleSigns(corner);
  const anchor = anchorOf(corner, box);
  return {
    x: sign.x > 0 ? anchor.x : anchor.x - size.width,
    y: sign.y > 0 ? anchor.y : anchor.y - size.height,
  };
}

/** The text is also measured at this factor, to find out which part of its box does not scale. */
export const MEASURING_SCALE = 2;

/** The part of each side that does not scale, calculated from the original box and the one at `MEASURING_SCALE`. */
export function unscaledPartOf(box: Size, larger: Size | null): Size {
  if (!larger) return { width: 0, height: 0 };
  const fixed = (side: number, largerSide: number) =>
    clamp(0, side - (largerSide - side) / (MEASURING_SCALE - 1), side);
  return { width: fixed(box.width, larger.width), height: fixed(box.height, larger.height) };
}
