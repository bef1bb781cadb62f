import type { Size } from './geometry';

/** A box without rotation, given by its sides. */
export interface Sides {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** `joined` with this returns the other area. */
export const EMPTY_AREA: Sides = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };

/** The smallest box that contains both. */
export function joined(a: Sides, b: Sides): Sides {
  return {
    left: Math.min(a.left, b.left),
    top: Math.min(a.top, b.top),
    right: Math.max(a.right, b.right),
    bottom: Math.max(a.bottom, b.bottom),
  };
}

/** The part that belongs to both. */
export function sharedPart(a: Sides, b: Sides): Sides {
  return {
    left: Math.max(a.left, b.left),
    top: Math.max(a.top, b.top),
    right: Math.min(a.right, b.right),
    bottom: Math.min(a.bottom, b.bottom),
  };
}

export function isEmptyArea({ left, top, right, bottom }: Sides): boolean {
  return !(right > left && bottom > top);
}

export function isInside(inner: Sides, outer: Sides): boolean {
  const { left, top, right, bottom } = joined(inner, outer);
  return left === outer.left && top === outer.top && right === outer.right && bottom === outer.bottom;
}

export function sidesOf({ width, height }: Size): Sides {
  return { left: 0, top: 0, right: width, bottom: height };
}

/**
 * The box around some points, extended by `reach` on each side. `from` and `to` are the first coordinate to use and the
 * one after the last.
 */
export function sidesOfPoints(points: readonly number[], reach: number, from = 0, to = points.length): Sides {
  let { left, top, right, bottom } = EMPTY_AREA;
  for (let at = from; at + 1 < to; at += 2) {
    left = Math.min(left, points[at]!);
    right = Math.max(right, points[at]!);
    top = Math.min(top, points[at + 1]!);
    bottom = Math.max(bottom, points[at + 1]!);
  }
  return { left: left - reach, top: top - reach, right: right + reach, bottom: bottom + reach };
}
