/*
 * Tests the keeper of view copies and its store against a real local database, with a site, a
 * clock and a connection that the tests control. Opening a view or reporting a reread makes the
 * keeper read it through the fake reader, which notes the id and gives a prepared answer. The
 * tests then wait until the keeper has settled and compare what was read with what is stored. The
 * last test uses the store directly, without a keeper.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createTestStore } from '@velmora/test-kit/local-store';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { KeptRecord } from '../kept-views';
import { createKeptViews, type KeptViewKeeper, type KeptViewRead } from './create-kept-views';
import { keptCalendarExtras } from './kept-view-extras';
import { createKeptViewStore } from './kept-view-store';

const DAY_MS = 86_400_000;
const device = createTestStore();
const connectivity = createHandConnectivity();
const keepers: KeptViewKeeper[] = [];
let now: number;
/** The ids of the views in the order in which they were read. */
let read: string[];
/** What the site returns for a view, instead of one row. */
let answers: Record<string, () => Promise<KeptViewRead>>;

const answer = (viewId: string, more: Partial<KeptViewRead> = {}): KeptViewRead => ({
  view: { id: viewId, name: viewId },
  table: { id: 'table' },
  rows: [{ id: `row of ${viewId}` }],
  rowCount: 1,
  complete: true,
  viewListInfo: { viewOrder: {}, projects: [] },
  ...more,
});

/**
 * Used as the toJSON of a row, so that JSON.stringify throws while the store is writing the copy.
 */
function refuseToBeWritten(): never {
  throw new Error('The disk is full.');
}

async function keep() {
  const reader = {
    // The id is noted before the answer is chosen, so reads that fail are recorded too.
    read(viewId: string) {
      read.push(viewId);
      return answers[viewId]?.() ?? Promise.resolve(answer(viewId));
    },
  };
  const keeper = createKeptViews({
    database: await device.openLocal(),
    readers: { board: reader, dataset: reader, calendar: reader },
    // Each call moves the clock on by a millisecond, so views opened one after another get
    // different times and their order is certain.
    now: () => (now += 1),
    connectivity,
  });
  keepers.push(keeper);
  keeper.start();
  await keeper.settled();
  return keeper;
}

/**
 * Sorted, because readCopies does not promise an order.
 */
const keptBoards = async (keeper: KeptViewKeeper) =>
  (await keeper.readCopies('board')).map(({ viewId }) => viewId).toSorted();

beforeEach(() => {
  now = Date.UTC(2026, 6, 15);
  read = [];
  answers = {};
  connectivity.set(true);
});
afterEach(async () => {
  vi.restoreAllMocks();
  // Taking the keepers out of the list leaves none for the next test. Each must be stopped and
  // settled before the database is cleared, or a late write could reach the next test.
  for (const keeper of keepers.splice(0)) {
    keeper.stop();
    await keeper.settled();
  }
  await device.clear();
});
afterAll(() => device.clearAndClose());

test('the copies of the ten most recently opened views are kept, and an eleventh replaces the oldest one', async () => {
  const keeper = await keep();
  const views = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j'];
  for (const id of views) keeper.opened('board', id);
  // Opening a again makes b the oldest of the ten views.
  keeper.opened('board', 'a');
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual(views);

  // The limit counts views of different kinds together: a dataset view pushes out a board.
  keeper.opened('dataset', 'k');
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual(views.filter((id) => id !== 'b'));
  expect(await keeper.readRows('dataset', 'k', { offset: 0, limit: 9 })).toEqual([{ id: 'row of k' }]);
  // The rows have to go with the copy, or readRow would still find them.
  expect(await keeper.readRow('row of b', null)).toBeNull();
});

test('a view is stored after the person has opened it or a screen has read it again: first those on the screen, and none without a connection', async () => {
  const keeper = await keep();
  for (const id of ['a', 'b', 'c']) keeper.opened('board', id);
  await keeper.settled();
  // Forgets the first three reads, so that what follows shows only the rereads.
  read.length = 0;
  connectivity.set(false);
  // Opened without a connection, this view is not read later either: the reads after reconnecting
  // are just a, b and c.
  keeper.opened('board', 'never');
  const names = ['a', 'b', 'c'].map((viewId) => ({ kind: 'board' as const, viewId }));
  keeper.rereadEnded(names);
  // Puts b on the screen, which is why it is expected first although a was named before it.
  const leave = keeper.onScreen([names[1]!]);
  await keeper.settled();
  expect(read).toEqual([]);

  connectivity.set(true);
  await keeper.settled();
  expect(read[0]).toBe('b');
  expect(read.toSorted()).toEqual(['a', 'b', 'c']);

  // A copy that was not read again for 30 days is deleted, even if its view is on the screen.
  now += 31 * DAY_MS;
  // Gives the keeper a reason to look at its copies after the clock has jumped. The earlier call
  // for b is still in force, since leave runs at the end.
  keeper.onScreen([]);
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual([]);
  leave();
});

test('a view that the site refuses is deleted, but a failed read and a full disk delete nothing', async () => {
  // Keeps the expected warnings out of the test output and lets them be counted.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const keeper = await keep();
  for (const id of ['gone', 'failing', 'full']) keeper.opened('board', id);
  await keeper.settled();
  answers = {
    gone: () => Promise.reject(new HttpError(403, 'no')),
    failing: () => Promise.reject(new TypeError('Failed to fetch')),
    // The write fails in the middle.
    full: async () => answer('full', { rows: [{ id: 'new' }, { id: 'bad', toJSON: refuseToBeWritten }] }),
  };
  for (const id of ['gone', 'failing', 'full']) keeper.opened('board', id);
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual(['failing', 'full']);
  expect(await keeper.readRows('board', 'full', { offset: 0, limit: 9 })).toEqual([{ id: 'row of full' }]);
  expect(warn).toHaveBeenCalledTimes(2);

  // A list of the views that exist removes the stored boards it does not name, here failing. The
  // empty list below removes the last one.
  keeper.listed('board', ['full']);
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual(['full']);
  keeper.listed('board', []);
  await keeper.settled();
  expect(await keptBoards(keeper)).toEqual([]);
});

test('a read that ends after the stop is not stored', async () => {
  const keeper = await keep();
  const pendingRead = Promise.withResolvers<KeptViewRead>();
  answers.a = () => pendingRead.promise;
  keeper.opened('board', 'a');
  // Waits until the read has begun, so that the stop falls between the request and its answer.
  await expect.poll(() => read).toEqual(['a']);
  keeper.stop();
  await device.clear();
  pendingRead.resolve(answer('a'));
  // Calls made after the stop must leave no trace either, not even a recent entry.
  keeper.opened('board', 'b');
  keeper.rereadEnded([{ kind: 'board', viewId: 'a' }]);
  await keeper.settled();
  const database = await device.openLocal();
  for (const table of ['kept_view_recents', 'kept_view_copies', 'kept_view_rows'])
    expect(await database.getAll(`SELECT id FROM ${table}`)).toEqual([]);
});

test('a copy is returned as it was sent, and one that cannot be read counts as not stored', async () => {
  const database = await device.openLocal();
  const store = createKeptViewStore(database);
  const event = (start: string, end: string | null): KeptRecord => ({ start, end });
  const events = [
    event('2026-07-15T09:00:00Z', '2026-07-15T10:01:00Z'),
    event('2026-07-15T08:00:00Z', '2026-07-15T10:00:00Z'),
    event('some time', null),
    event('2026-07-15T11:00:00Z', null),
    event('2026-07-15T10:00:00Z', null),
    // This event ends at the first moment of a day in this device's time zone, which includes that whole day.
    event('2026-07-14T04:00:00Z', '2026-07-15T04:00:00Z'),
  ];
  const copy = {
    kind: 'calendar' as const,
    viewId: 'v',
    view: { id: 'v', unknown: [1] },
    table: { id: 7 },
    readAt: '2026-07-15T00:00:00.000Z',
    complete: false,
    rowCount: 250,
  };
  const eventRange = { start: '2026-07-01T00:00:00Z', end: '2026-08-01T00:00:00Z' };
  const lists = { events, undatedLines: [{ id: 1 }, { id: 2 }] };
  const extras = keptCalendarExtras({ eventRange, undatedLineCount: 2, ...lists });
  // The copy holds 120 of the 250 rows that the site counts, so the two numbers can be told apart
  // when it is read back.
  const rows = Array.from({ length: 120 }, (_, id) => ({ id }));
  const viewListInfo = { viewOrder: { a: 1 }, projects: [{ id: 'p' }] };
  // Without this entry, keepRecentFirstBatches would delete the copy instead of shortening it.
  await store.writeRecent('calendar', 'v', copy.readAt);
  await store.replaceCopy({ copy: { ...copy, extras }, rows, viewListInfo });

  // The two lists are gone from the extras because they have their own tables, while the unknown
  // field of the view and the numeric id of the table survive.
  const kept = { ...copy, extras: { eventRange, undatedLineCount: 2 }, keptRowCount: 120 };
  expect(await store.readCopy('calendar', 'v')).toEqual(kept);
  expect(await store.readViewListInfo('calendar')).toEqual(viewListInfo);
  const window = { startMs: Date.parse('2026-07-15T10:00:00Z'), endMs: Date.parse('2026-07-15T11:00:00Z') };
  // Sorted by start. The second event ends just as the window begins and the fourth starts just as
  // it ends, so both are absent. The third has no readable start and was not stored.
  expect(await store.readEvents('v', window)).toEqual([events[5], events[0], events[4]]);
  expect(await store.readUndatedLines('v', { offset: 1, limit: 9 })).toEqual([{ id: 2 }]);

  await store.keepRecentFirstBatches(10, 100);
  expect(await store.readCopy('calendar', 'v')).toMatchObject({ keptRowCount: 100, complete: false });
  // Position 99 is the last one left after shortening to 100 rows, so a page of nine holds one
  // row.
  expect(await store.readRows('calendar', 'v', { offset: 99, limit: 9 })).toEqual([{ id: 99 }]);

  // Cuts the JSON off in the middle. The single read then gives null, and the list omits the copy
  // instead of failing.
  await database.execute("UPDATE kept_view_copies SET view_json = '{\"id'");
  expect([await store.readCopy('calendar', 'v'), await store.readCopies('calendar')]).toEqual([null, []]);
});
