import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { CostQueue } from './cost-queue';
import { grown, nearby, runTouches, segmentHits, type Block } from './rectangles';

/** The length of the straight segment at each end of a path. */
const END_STUB = 20;

/** The distance that a path keeps from the cards that it avoids. */
const WALL_MARGIN = 16;

/**
 * The minimum distance between a path and a card. It is less than `WALL_MARGIN`, because a path along a card must not
 * count as touching it.
 */
const TEST_MARGIN = 8;

/** The additional cost of a turn, as a length. */
const TURN_COST = 40;

const MOST_CROSSINGS = 4000;

/**
 * Returns a short path with right angles and few turns between two points, or null if none was found that touches no
 * card. It is searched with A* on a grid of lines along the sides of nearby cards, because turning elsewhere is never
 * useful. `gate` contains what the finished path must not touch.
 */
export function routeAround(
  from: Point,
  to: Point,
  blocks: readonly Block[],
  gate: readonly Block[] = blocks,
): Point[] | null {
  const near = nearby(from, to, blocks);
  if (near.length === 0) return null;

  const start = { x: from.x + END_STUB, y: from.y };
  const finish = { x: to.x - END_STUB, y: to.y };
  const walls = near.map((block) => grown(block, WALL_MARGIN));
  const columns = sorted([start.x, finish.x, ...walls.flatMap(({ left, right }) => [left, right])]);
  const rows = sorted([start.y, finish.y, ...walls.flatMap(({ top, bottom }) => [top, bottom])]);
  if (columns.length * rows.length > MOST_CROSSINGS) return null;

  const spots = searchGrid({
    columns,
    rows,
    start,
    finish,
    obstacles: near.map((block) => grown(block, TEST_MARGIN)),
  });
  if (!spots) return null;
  const route = [from, ...spots, to];
  // The search did not consider the segments at the two ends, nor cards further away.
  return runTouches(route, gate) ? null : route;
}

interface Grid {
  columns: readonly number[];
  rows: readonly number[];
  start: Point;
  finish: Point;
  /** What no step of the search may touch. */
  obstacles: readonly Parameters<typeof segmentHits>[2][];
}

/** Returns the grid points from the start to the finish, or null. They are numbered row by row. */
function searchGrid({ columns, rows, start, finish, obstacles }: Grid): Point[] | null {
  const width = columns.length;
  const pointAt = (spot: number): Point => ({
    x: columns[spot % width]!,
    y: rows[Math.floor(spot / width)]!,
  });
  const spotOf = ({ x, y }: Point) => rows.indexOf(y) * width + columns.indexOf(x);
  const isClear = (one: Point, other: Point) =>
    !obstacles.some((obstacle) => segmentHits(one, other, obstacle));

  const [first, last] = [spotOf(start), spotOf(finish)];
  const costs = new Float64Array(width * rows.length).fill(Infinity);
  const cameFrom = new Int32Array(costs.length).fill(-1);
  const arrivedVertically = new Uint8Array(costs.length);
  const queue = new CostQueue();
  costs[first] = 0;
  queue.push(first, 0);

  for (let spot = queue.pop(); spot !== undefined; spot = queue.pop()) {
    if (spot === last) return pathTo(last, cameFrom).map(pointAt);
    const here = pointAt(spot);
    const column = spot % width;
    for (const [next, isVertical] of [
      [column > 0 ? spot - 1 : -1, 0],
      [column < width - 1 ? spot + 1 : -1, 0],
      [spot - width, 1],
      [spot + width, 1],
    ] as const) {
      if (next < 0 || next >= costs.length) continue;
      const there = pointAt(next);
      // Every line starts and ends from left to right. A step to the left there would go back along the line itself.
      if (next === spot - 1 && (spot === first || next === last)) continue;
      const turn = isVertical === arrivedVertically[spot] ? 0 : TURN_COST;
      const cost = costs[spot]! + lengthOf(here, there) + turn;
      if (cost >= costs[next]! || !isClear(here, there)) continue;
      costs[next] = cost;
      cameFrom[next] = spot;
      arrivedVertically[next] = isVertical;
      // The remaining path is never shorter than this estimate. So when a path reaches the finish, the search can end:
      // no path that is still in the queue could be better.
      queue.push(next, cost + lengthOf(there, finish));
    }
  }
  return null;
}

function pathTo(last: number, cameFrom: Int32Array): number[] {
  const path: number[] = [];
  for (let spot = last; spot >= 0; spot = cameFrom[spot]!) path.push(spot);
  return path.reverse();
}

const lengthOf = (one: Point, other: Point) => Math.abs(one.x - other.x) + Math.abs(one.y - other.y);

const sorted = (values: readonly number[]) => [...new Set(values)].sort((one, other) => one - other);
