import { expect, it } from 'vitest';
import { blocksOf, createCanvasBlocks } from '../canvas-blocks';
import { CostQueue } from './cost-queue';
import { backAlongCurve, curveBetween } from './curve';
import { runTouches, segmentHits } from './rectangles';
import { middleOf, roundedPath, tidy } from './run-of-points';
import { routeOf } from './route-of';

type Place = readonly [id: string, x: number, y: number];

const cardsAt = (...places: Place[]) =>
  places.map(([id, x, y]) => ({ id, type: 'node' as const, position: { x, y } }));

/** Returns the connection from the right side of "a" to the left side of "b", between the other cards. */
function connectionBetween([, ax, ay]: Place, [, bx, by]: Place, ...others: Place[]) {
  const [from, to] = [
    { x: ax + 96, y: ay + 48 },
    { x: bx, y: by + 48 },
  ];
  const blocks = cardsAt(['a', ax, ay], ['b', bx, by], ...others).flatMap(blocksOf);
  const route = routeOf({ from, to, source: 'a', target: 'b', blocks, curve: curveBetween(from, to) });
  const cards = cardsAt(...others).flatMap(blocksOf);
  return { ...route, hitsOthers: runTouches(route.run, cards) };
}

it('draws a curve if nothing is in the way, and a loop under both cards for a connection that goes back', () => {
  expect(connectionBetween(['a', 0, 0], ['b', 300, 40])).toMatchObject({ points: null, crosses: false });
  expect(connectionBetween(['a', 300, 0], ['b', 0, 16]).points).toEqual([
    { x: 396, y: 48 },
    { x: 460, y: 48 },
    { x: 460, y: 184 },
    { x: -64, y: 184 },
    { x: -64, y: 64 },
    { x: 0, y: 64 },
  ]);
});

it('avoids cards in its way, and crosses them only if there is no other way', () => {
  const around = connectionBetween(['a', 0, 0], ['b', 500, 0], ['c', 250, 0]);
  expect(around).toMatchObject({ crosses: false, hitsOthers: false });
  // The connection passes above the card, at a distance of 16. Below, it would also have to avoid the name.
  expect(Math.min(...around.points!.map(({ y }) => y))).toBe(-16);

  const back = connectionBetween(['a', 500, 0], ['b', 0, 0], ['c', 250, 120]);
  expect(back).toMatchObject({ crosses: false, hitsOthers: false });

  // The connection goes up at once. A step to the left before that would be as short, but would run back over the
  // connection.
  const up = connectionBetween(['a', 336, 16], ['b', 160, 0], ['c', 480, 0]);
  expect(tidy(up.points!).slice(0, 3)).toEqual([
    { x: 432, y: 64 },
    { x: 452, y: 64 },
    { x: 452, y: -16 },
  ]);

  // Beside its own card, the connection could go up at x = 720. But its first straight segment ends at x = 724, and it
  // must not go back from there.
  const past = connectionBetween(['a', 608, 32], ['b', 16, 224], ['c', 752, 32]);
  expect(tidy(past.points!).slice(0, 3)).toEqual([
    { x: 704, y: 80 },
    { x: 724, y: 80 },
    { x: 724, y: 16 },
  ]);

  const wall = [-2, -1, 0, 1, 2].map((row): Place => [`c${row}`, 104, row * 100]);
  expect(connectionBetween(['a', 0, 0], ['b', 208, 0], ...wall)).toMatchObject({
    points: null,
    crosses: true,
  });
});

it('draws a path with round corners and without notches, and finds its middle', () => {
  const corner = [
    { x: 0, y: 0 },
    { x: 10, y: 0 },
    { x: 100, y: 0 },
    { x: 100, y: 10 },
    { x: 200, y: 10 },
  ];
  // The two corners are 10 apart and share the segment between them.
  expect(roundedPath(corner, 8)).toBe('M 0,0 L 95,0 Q 100,0 100,5 L 100,5 Q 100,10 105,10 L 200,10');
  expect(middleOf(corner)).toEqual({ x: 100, y: 5 });
  expect([middleOf([]), middleOf([{ x: 3, y: 4 }]), roundedPath([{ x: 3, y: 4 }], 8)]).toEqual([
    { x: 0, y: 0 },
    { x: 3, y: 4 },
    '',
  ]);
  const curve = curveBetween({ x: 0, y: 0 }, { x: 200, y: 100 });
  const back = backAlongCurve(curve, 8);
  expect(Math.hypot(200 - back.x, 100 - back.y)).toBeCloseTo(8, 1);
});

it('compares segments with rectangles, and returns the cheapest grid point first', () => {
  const box = { left: 0, right: 10, top: 0, bottom: 10 };
  const hits = (x1: number, y1: number, x2: number, y2: number) =>
    segmentHits({ x: x1, y: y1 }, { x: x2, y: y2 }, box);
  expect([hits(-5, 5, 15, 5), hits(10, -5, 10, 15), hits(5, 5, 6, 6), hits(-5, 4, 4, -5)]).toEqual([
    true,
    true,
    true,
    false,
  ]);
  expect([hits(-5, 11, 15, 11), hits(11, 0, 20, 0)]).toEqual([false, false]);

  const queue = new CostQueue();
  const costs = [5, 3, 9, 1, 7, 3, 8, 0];
  for (const [at, cost] of costs.entries()) queue.push(at, cost);
  const order = costs.map(() => costs[queue.pop()!]);
  expect([order, queue.size, queue.pop()]).toEqual([costs.toSorted((a, b) => a - b), 0, undefined]);
});

it('notifies a connection only of cards near it', () => {
  const blocks = createCanvasBlocks();
  const still = cardsAt(['near', 0, 0], ['far', 5000, 0]);
  blocks.update(still);
  const watched = blocks.watch({ left: -300, right: 300, top: -300, bottom: 300 });
  let notifications = 0;
  watched.subscribe(() => (notifications += 1));
  const before = watched.read();
  expect(before.map(({ nodeId }) => nodeId)).toEqual(['near', 'near']);

  blocks.update([still[0]!, ...cardsAt(['far', 5016, 0])]);
  expect([notifications, watched.read() === before]).toEqual([0, true]);
  blocks.update(cardsAt(['near', 16, 0], ['far', 200, 0]));
  expect([notifications, watched.read().length]).toEqual([1, 4]);
  blocks.update([]);
  expect([notifications, watched.read()]).toEqual([2, []]);
});
