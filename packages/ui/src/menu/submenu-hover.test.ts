/*
 * Tests the hover logic without a page: events are called by hand, and time passes only through
 * `pass`. `createList` plays the part of the list and records each key that is opened, with null
 * for closing. The expected arrays therefore show the order of openings as well as their number.
 * The last test checks the geometry on which the crossing of rows rests.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createSubmenuHover } from './submenu-hover';
import { convexHull, containsPoint, crossingArea } from './crossing-area';

/** The rows a, b and c are below each other, each 40 px high. The menu of the open one is to their right. */
const MENU = { left: 210, top: 0, right: 450, bottom: 300 };

function createList() {
  const timers = createHandTimers();
  const hover = createSubmenuHover(timers);
  const opened: (string | null)[] = [];
  const open = (key: string | null) => {
    opened.push(key);
    // A real list must report the newly open row in the same way. Without this, the logic would
    // still take no row as open, and leaving the row would start no closing.
    hover.follow(key, open);
  };
  // Hands over the callback before the first event, since until then opening does nothing.
  hover.follow(null, open);
  return { hover, opened, pass: timers.pass };
}

async function createListWithOpenRow() {
  const list = createList();
  list.hover.rowMove('a', { x: 100, y: 20 });
  await list.pass(100);
  return list;
}

test('a row opens once the pointer has rested on it for 100 ms', async () => {
  const { hover, opened, pass } = createList();
  hover.rowMove('a', { x: 100, y: 20 });
  await pass(90);
  hover.rowMove('a', { x: 101, y: 20 });
  hover.rowLeave('a', { x: 101, y: 41 }, null);
  hover.rowMove('b', { x: 101, y: 41 });
  await pass(60);
  // Moving within a row does not restart its wait. Row b was reached at 90 ms, so it opens at 190
  // ms; a restart here, at 150 ms, would delay it to 250 ms.
  hover.rowMove('b', { x: 102, y: 42 });
  expect(opened).toEqual([]);
  await pass(40);
  expect(opened).toEqual(['b']);
});

test('on its way into the menu, the pointer crosses other rows without opening them', async () => {
  const { hover, opened, pass } = await createListWithOpenRow();
  hover.rowLeave('a', { x: 150, y: 40 }, MENU);
  // This point lies between the exit point and the menu, so b gets no wait of its own. Only the
  // closing of a is pending, and entering the menu at 200 ms cancels it before its 300 ms are
  // over.
  hover.rowMove('b', { x: 170, y: 55 });
  await pass(200);
  hover.rowLeave('b', { x: 200, y: 70 }, null);
  hover.menuEnter('a');
  await pass(1000);
  expect(opened).toEqual(['a']);
  hover.menuLeave('a');
  await pass(200);
  hover.menuEnter('a');
  await pass(1000);
  expect(opened).toEqual(['a']);
});

test('if the pointer stops on a crossed row, that row’s menu opens; if it goes in another direction, it opens sooner', async () => {
  const crossed = await createListWithOpenRow();
  crossed.hover.rowLeave('a', { x: 150, y: 40 }, MENU);
  crossed.hover.rowMove('b', { x: 170, y: 55 });
  await crossed.pass(299);
  expect(crossed.opened).toEqual(['a']);
  // The closing wait of a ends at 300 ms and finds the pointer on b, so b opens directly, without
  // a null in between.
  await crossed.pass(1);
  expect(crossed.opened).toEqual(['a', 'b']);

  const off = await createListWithOpenRow();
  off.hover.rowLeave('a', { x: 150, y: 40 }, MENU);
  // The point is to the left of where the pointer left a, away from the menu, so the usual 100 ms
  // apply.
  off.hover.rowMove('b', { x: 100, y: 60 });
  await off.pass(100);
  expect(off.opened).toEqual(['a', 'b']);
});

test('the menu closes 300 ms after the pointer has left the list, unless it returns or the list is unmounted', async () => {
  const { hover, opened, pass } = await createListWithOpenRow();
  hover.rowLeave('a', { x: 0, y: 20 }, MENU);
  await pass(299);
  hover.rowMove('a', { x: 1, y: 20 });
  await pass(1000);
  hover.rowLeave('a', { x: 0, y: 20 }, MENU);
  await pass(300);
  expect(opened).toEqual(['a', null]);

  hover.rowMove('b', { x: 100, y: 60 });
  hover.dispose();
  // A row can still start a wait after `dispose`, but the callback has been replaced by one that
  // does nothing.
  hover.rowMove('c', { x: 100, y: 100 });
  await pass(1000);
  expect(opened).toEqual(['a', null]);
});

test('the area that can be crossed is the convex hull of the menu and the point where the pointer left the row', () => {
  const way = crossingArea({ x: 100, y: 20 }, { left: 200, top: 0, right: 300, bottom: 200 });
  expect(way.toSorted((a, b) => a.x - b.x || a.y - b.y)).toEqual([
    { x: 95, y: 15 },
    { x: 95, y: 25 },
    { x: 200, y: 0 },
    { x: 200, y: 200 },
    { x: 300, y: 0 },
    { x: 300, y: 200 },
  ]);
  // Of the six points, (2, 0) lies on an edge and (2, 2) inside, so four corners remain.
  const square = convexHull([
    { x: 0, y: 0 },
    { x: 4, y: 0 },
    { x: 2, y: 0 },
    { x: 2, y: 2 },
    { x: 4, y: 4 },
    { x: 0, y: 4 },
  ]);
  expect(square).toHaveLength(4);
  // A point on an edge or a corner counts as inside.
  expect(
    [
      { x: 4, y: 2 },
      { x: 0, y: 0 },
      { x: 5, y: 2 },
    ].map((point) => containsPoint(square, point)),
  ).toEqual([true, true, false]);
  expect(convexHull([{ x: 1, y: 1 }])).toEqual([]);
  // Points on one line enclose no area, so even the middle one is not contained.
  expect(
    containsPoint(
      convexHull([
        { x: 0, y: 0 },
        { x: 1, y: 1 },
        { x: 2, y: 2 },
      ]),
      { x: 1, y: 1 },
    ),
  ).toBe(false);
});
