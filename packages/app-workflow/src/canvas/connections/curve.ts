import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { tidy } from './run-of-points';

/** A cubic Bézier curve: its two ends, and between them its control points. */
export type Curve = readonly [from: Point, out: Point, into: Point, to: Point];

const SAMPLES = 24;

/** Returns a curve that leaves the first point to the right and reaches the second one from the left. */
export function curveBetween(from: Point, to: Point): Curve {
  const pull = Math.abs(to.x - from.x) / 2;
  return [from, { x: from.x + pull, y: from.y }, { x: to.x - pull, y: to.y }, to];
}

export const curvePath = ([from, out, into, to]: Curve): string =>
  `M ${from.x},${from.y} C ${out.x},${out.y} ${into.x},${into.y} ${to.x},${to.y}`;

/** `share` is between 0, the start, and 1, the end. */
export function pointOfCurve(curve: Curve, share: number): Point {
  const rest = 1 - share;
  const weights = [rest ** 3, 3 * rest ** 2 * share, 3 * rest * share ** 2, share ** 3];
  const along = (axis: 'x' | 'y') => curve.reduce((sum, point, at) => sum + weights[at]! * point[axis], 0);
  return { x: along('x'), y: along('y') };
}

/** Returns the curve as straight segments, to compare it with the cards. */
export const curveRun = (curve: Curve): Point[] =>
  tidy(Array.from({ length: SAMPLES + 1 }, (_, at) => pointOfCurve(curve, at / SAMPLES)));

/** Returns the point of the curve at the distance `away` from its end, found by bisection. */
export function backAlongCurve(curve: Curve, away: number): Point {
  const end = curve[3];
  let [early, late] = [0, 1];
  let found = curve[0];
  for (let step = 0; step < 16; step += 1) {
    const middle = (early + late) / 2;
    found = pointOfCurve(curve, middle);
    if (Math.hypot(end.x - found.x, end.y - found.y) > away) early = middle;
    else late = middle;
  }
  return found;
}
