import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { CostQueue } from './cost-queue';
import { grown, nearby, runTouches, type Block, type Rectangle } from './rectangles';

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
  obstacles: readonly Rectangle[];
}

/** Returns the grid points from the start to the finish, or null. They are numbered row by row. */
function searchGrid({ columns, rows, start, finish, obstacles }: Grid): Point[] | null {
  const width = columns.length;
  const pointAt = (spot: number): Point => ({
    x: columns[spot % width]!,
    y: rows[Math.floor(spot / width)]!,
  });
  const spotOf = ({ x, y }: Point) => rows.indexOf(y) * width + columns.indexOf(x);
  const closed = closedSteps(columns, rows, obstacles);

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
      // Every connection starts and ends from left to right. A step to the left there would go back along the
      // connection itself.
      if (next === spot - 1 && (spot === first || next === last)) continue;
      const turn = isVertical === arrivedVertically[spot] ? 0 : TURN_COST;
      const cost = costs[spot]! + lengthOf(here, there) + turn;
      if (cost >= costs[next]! || closed[isVertical][Math.min(spot, next)]) continue;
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

/**
 * Marks the steps of the grid that touch an obstacle, each at its left or upper end: first the horizontal steps, then
 * the vertical ones. The search tries most steps more than once, and would otherwise compare each with every obstacle.
 */
function closedSteps(columns: readonly number[], rows: readonly number[], obstacles: readonly Rectangle[]) {
  const width = columns.length;
  const closed = [new Uint8Array(width * rows.length), new Uint8Array(width * rows.length)] as const;
  for (const { left, right, top, bottom } of obstacles) {
    const [columnSteps, rowSteps] = [stepsInto(columns, left, right), stepsInto(rows, top, bottom)];
    for (const row of rowSteps)
      for (const column of columnSteps) {
        const spot = row * width + column;
        if (rows[row]! >= top) closed[0][spot] = 1;
        if (columns[column]! >= left) closed[1][spot] = 1;
      }
  }
  return closed;
}

/** Returns which lines have a part of the range between themselves and the next line. */
const stepsInto = (lines: readonly number[], low: number, high: number): number[] =>
  [...lines.keys()].filter((at) => lines[at]! <= high && (lines[at + 1] ?? Infinity) >= low);

function pathTo(last: number, cameFrom: Int32Array): number[] {
  const path: number[] = [];
  for (let spot = last; spot >= 0; spot = cameFrom[spot]!) path.push(spot);
  return path.reverse();
}

const lengthOf = (one: Point, other: Point) => Math.abs(one.x - other.x) + Math.abs(one.y - other.y);

const sorted = (values: readonly number[]) => [...new Set(values)].sort((one, other) => one - other);
