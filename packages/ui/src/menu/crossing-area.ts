import type { Point } from './menu-reference';

/** The corners of an area in the window, in order around its edge. */
export type Polygon = readonly Point[];

export type Rectangle = Readonly<Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>>;

/** The distance around the point where the pointer left its row that belongs to the area too. */
const BLEED_PX = 5;

/** Returns the area that the pointer may cross between a row and the menu beside it, including the menu. */
export function crossingArea(from: Point, menu: Rectangle): Polygon {
  const bleed = BLEED_PX;
  return convexHull([
    ...cornersOf({
      left: from.x - bleed,
      top: from.y - bleed,
      right: from.x + bleed,
      bottom: from.y + bleed,
    }),
    ...cornersOf(menu),
  ]);
}

function cornersOf({ left, top, right, bottom }: Rectangle): Point[] {
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
}

/**
 * Returns a positive number if the path from `origin` through `a` to `b` turns in one direction, and a negative one for
 * the other.
 */
export function cross(origin: Point, a: Point, b: Point): number {
  return (a.x - origin.x) * (b.y - origin.y) - (a.y - origin.y) * (b.x - origin.x);
}

/** Returns the convex hull of the points, by Andrew's monotone chain. */
export function convexHull(points: readonly Point[]): Polygon {
  const sorted = points.toSorted((a, b) => a.x - b.x || a.y - b.y);
  return [...chainOf(sorted), ...chainOf(sorted.toReversed())];
}

function chainOf(points: readonly Point[]): Point[] {
  const chain: Point[] = [];
  for (const point of points) {
    while (chain.length >= 2 && cross(chain.at(-2)!, chain.at(-1)!, point) <= 0) chain.pop();
    chain.push(point);
  }
  // The last point is also the first one of the other chain.
  return chain.slice(0, -1);
}

/** Returns whether a convex polygon contains the point. Its edge counts. */
export function containsPoint(hull: Polygon, point: Point): boolean {
  if (hull.length < 3) return false;
  const turns = hull.map((corner, index) => cross(corner, hull[(index + 1) % hull.length]!, point));
  return !(turns.some((turn) => turn > 0) && turns.some((turn) => turn < 0));
}
