import type { Point } from '@velmora/core/workflow/graph/canvas-view';

/** In canvas units, like everything about connections. */
export interface Rectangle {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** A rectangle that connections avoid: the square of a card, or the name below it. */
export interface Block extends Rectangle {
  nodeId: string;
  kind: 'card' | 'name';
}

/** How far beyond its two ends a connection looks for cards to avoid. */
const NEARBY = 160;

export const overlap = (one: Rectangle, other: Rectangle): boolean =>
  one.left <= other.right && one.right >= other.left && one.top <= other.bottom && one.bottom >= other.top;

export const grown = ({ left, right, top, bottom }: Rectangle, by: number): Rectangle => ({
  left: left - by,
  right: right + by,
  top: top - by,
  bottom: bottom + by,
});

export const rectangleBetween = (from: Point, to: Point): Rectangle => ({
  left: Math.min(from.x, to.x),
  right: Math.max(from.x, to.x),
  top: Math.min(from.y, to.y),
  bottom: Math.max(from.y, to.y),
});

/** Returns the blocks that are near enough to affect a connection. */
export function nearby(from: Point, to: Point, blocks: readonly Block[]): Block[] {
  const reach = grown(rectangleBetween(from, to), NEARBY);
  return blocks.filter((block) => overlap(block, reach));
}

/**
 * Returns whether the segment between two points touches the rectangle. It clips the segment by one side after another.
 */
export function segmentHits(from: Point, to: Point, { left, right, top, bottom }: Rectangle): boolean {
  // A quick check for most segments, because the search for a path compares thousands of them.
  if ((from.x < left && to.x < left) || (from.x > right && to.x > right)) return false;
  if ((from.y < top && to.y < top) || (from.y > bottom && to.y > bottom)) return false;
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  let [start, end] = [0, 1];
  for (const [reach, room] of [
    [-dx, from.x - left],
    [dx, right - from.x],
    [-dy, from.y - top],
    [dy, bottom - from.y],
  ] as const) {
    if (reach === 0 && room < 0) return false;
    if (reach < 0) start = Math.max(start, room / reach);
    if (reach > 0) end = Math.min(end, room / reach);
  }
  return start <= end;
}

export const runTouches = (run: readonly Point[], blocks: readonly Rectangle[]): boolean =>
  run.some((point, at) => at > 0 && blocks.some((block) => segmentHits(run[at - 1]!, point, block)));
