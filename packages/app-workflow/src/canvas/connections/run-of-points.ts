/*
 * Turns a list of points into SVG path text, or finds the point at half its length. Both
 * calculations pass the points through `tidy` first, so no segment they measure has zero length.
 * The input arrays are never changed.
 */
import type { Point } from '@velmora/core/workflow/graph/canvas-view';

/** Removes repeated points, and those in the middle of a straight segment, which would be drawn with a notch. */
export function tidy(points: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const point of points) {
    const last = kept.at(-1);
    if (last && last.x === point.x && last.y === point.y) continue;
    const before = kept.at(-2);
    if (last && before && (isOnLine('x', before, last, point) || isOnLine('y', before, last, point)))
      kept.pop();
    kept.push(point);
  }
  return kept;
}

/** Returns the path with round corners. */
export function roundedPath(points: readonly Point[], radius: number): string {
  const run = tidy(points);
  if (run.length < 2) return '';
  // `at` counts from the second point, so the corner itself is `run[at + 1]`.
  const corners = run.slice(1, -1).map((corner, at) => {
    const [before, after] = [run[at]!, run[at + 2]!];
    // Two corners close to each other share the segment between them.
    const size = Math.min(radius, distance(before, corner) / 2, distance(corner, after) / 2);
    // With radius 8 and corners 10 apart, `size` is 5, so both curves meet halfway instead of
    // overlapping.
    return ` L ${written(pointTowards(corner, before, size))} Q ${written(corner)} ${written(pointTowards(corner, after, size))}`;
  });
  return `M ${written(run[0]!)}${corners.join('')} L ${written(run.at(-1)!)}`;
}

/** Returns the point halfway along a path. */
export function middleOf(points: readonly Point[]): Point {
  const run = tidy(points);
  const lengths = run.slice(1).map((point, at) => distance(run[at]!, point));
  let left = lengths.reduce((sum, length) => sum + length, 0) / 2;
  for (const [at, length] of lengths.entries()) {
    // Lengths 100, 10 and 100 give 105 to walk: 5 remain after the first segment, so the middle
    // lies 5 into the second.
    if (left <= length) return pointTowards(run[at]!, run[at + 1]!, left);
    left -= length;
  }
  // Reached only without segments: a single point is its own middle.
  return run.at(-1) ?? { x: 0, y: 0 };
}

function pointTowards(from: Point, to: Point, length: number): Point {
  // `|| 1` prevents a division by zero if both points are equal.
  const share = length / (distance(from, to) || 1);
  return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
}

function isOnLine(axis: 'x' | 'y', before: Point, middle: Point, after: Point): boolean {
  const other = axis === 'x' ? 'y' : 'x';
  const isStraight = before[axis] === middle[axis] && middle[axis] === after[axis];
  // The product is negative where the path reverses, as in 0, 10, 4, so that turning point is
  // kept.
  return isStraight && (middle[other] - before[other]) * (after[other] - middle[other]) >= 0;
}

const distance = (one: Point, other: Point) => Math.hypot(other.x - one.x, other.y - one.y);

const written = ({ x, y }: Point) => `${x},${y}`;
