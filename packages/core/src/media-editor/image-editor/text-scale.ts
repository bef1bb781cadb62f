import { type Box, type Corner, handleSigns, heldBetween, lengthOn, type Point, type Size } from './geometry';
import { scaleSnapOf } from './scale-snap';
import { guideAt, guideTypeOf, NO_GUIDES, type SnapGuides } from './snapping';

/** A text grows by the sizes of its words, and the corner across from the pulled one stands. */
export interface TextScaleStart {
  corner: Corner;
  /** At the press. */
  box: Box;
  /** The part of each side that does not grow with the words, such as the margin. */
  fixed: Size;
}

export interface TextScaleStep extends SnapGuides {
  /** Against the sizes at the press. */
  factor: number;
  size: Size;
}

export interface TextSnap {
  canvasSize: Size;
  distance: number;
  /** The places of the other visible layers. */
  others: readonly Point[];
}

/** A snapped side must be longer than this. */
const MIN_SNAPPED_SIDE_PX = 20;

/** `sizeAt` measures the words at a factor. Null when they cannot be measured. */
export function textScaleOf(
  { corner, box, fixed }: TextScaleStart,
  pointer: Point,
  snap: TextSnap | null,
  sizeAt: (factor: number) => Size | null,
): TextScaleStep | null {
  const anchor = anchorOf(corner, box);
  const pointed = Math.hypot(pointer.x - anchor.x, pointer.y - anchor.y) / Math.hypot(box.width, box.height);
  if (snap) {
    const { canvasSize, distance, others } = snap;
    const { width, height } = canvasSize;
    const targets = {
      x: [0, width / 2, width, ...others.map(({ x }) => x)],
      y: [0, height / 2, height, ...others.map(({ y }) => y)],
    };
    const sign = handleSigns(corner);
    const found = scaleSnapOf(
      pointed,
      { anchor, sign, size: box, fixed },
      targets,
      MIN_SNAPPED_SIDE_PX,
      distance,
    );
    const size = found && sizeAt(found.scale);
    if (size) {
      // Sizes of words are whole pixels, so the measured box may miss the target after all.
      const { scale, target, axis } = found;
      const edge = anchor[axis] + sign[axis] * size[lengthOn[axis]];
      if (Math.abs(edge - target) < distance) {
        const guide = { position: target, type: guideTypeOf(target, canvasSize) };
        return { factor: scale, size, ...guideAt(axis, guide) };
      }
    }
  }
  const size = sizeAt(pointed);
  return size && { factor: pointed, size, ...NO_GUIDES };
}

/** The corner that stands. */
export function anchorOf(corner: Corner, { x, y, width, height }: Box): Point {
  const sign = handleSigns(corner);
  return { x: sign.x > 0 ? x : x + width, y: sign.y > 0 ? y : y + height };
}

/** The top left corner of the scaled words, with the corner across in its place. */
export function scaledTextPlace({ corner, box }: TextScaleStart, size: Size): Point {
  const sign = handleSigns(corner);
  const anchor = anchorOf(corner, box);
  return {
    x: sign.x > 0 ? anchor.x : anchor.x - size.width,
    y: sign.y > 0 ? anchor.y : anchor.y - size.height,
  };
}

/** The second factor at which words are measured, to tell what of their box does not grow. */
export const MEASURING_SCALE = 2;

/** What of each side does not grow, from the box at the press and the one at `MEASURING_SCALE`. */
export function unscaledPartOf(box: Size, larger: Size | null): Size {
  if (!larger) return { width: 0, height: 0 };
  const fixed = (side: number, largerSide: number) =>
    heldBetween(0, side - (largerSide - side) / (MEASURING_SCALE - 1), side);
  return { width: fixed(box.width, larger.width), height: fixed(box.height, larger.height) };
}
