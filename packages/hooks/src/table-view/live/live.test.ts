/*
 * Checks how a table page keeps up with changes, using clocks, reads, change marks and sockets
 * that the tests move by hand. Marks pass through a quiet period and end in a log, reread requests
 * end as counts of started reads, and channels end as lines of text. Within a test the order of
 * steps matters, because later expectations build on the marks, counts and followed tables left by
 * earlier ones.
 */
import type { TableChangeMark, TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createLiveReread } from './live-reread';
import { createTableChangeMarkWatches } from './table-change-marks';
import { createTableChannels } from './table-channels';

/**
 * Keeps one listener per table id. `move` does nothing for a table without a listener, so a test
 * can move the mark of a table that was left, and `watches.size` tells whether the watches were
 * stopped.
 */
function handMarks() {
  const watches = new Map<string, (mark: TableChangeMark) => void>();
  const source: TableChangeMarkSource = {
    watch(tableId, listener) {
      watches.set(tableId, listener);
      return () => void watches.delete(tableId);
    },
  };
  const move = (tableId: string, rows = '1', fields = '1', views = '1') =>
    watches.get(tableId)?.({ rowsChangedAt: rows, fieldsChangedAt: fields, viewsChangedAt: views });
  return { source, watches, move };
}

test('a changed table is reported once its change marks stop moving, the fields before the rows', async () => {
  const timers = createHandTimers();
  const { source, watches, move } = handMarks();
  const told: string[] = [];
  const marks = createTableChangeMarkWatches({
    listeners: () => ({
      rowsChanged: (id) => told.push(`rows ${id}`),
      fieldsChanged: (id) => told.push(`fields ${id}`),
    }),
    fieldsAskedAt: timers.now,
    timers,
  });
  marks.follow(['a', 'b'], source);
  move('a');
  move('b');
  await timers.pass(1000);
  expect(told).toEqual([]);

  // The marks come 200 ms apart, less than the quiet time of 300 ms, so each cancels the report
  // waiting for the one before. After the loop 200 ms have passed since the last mark, and the
  // next 100 ms complete the 300.
  for (const time of ['2', '3', '4']) {
    move('a', time, '2');
    await timers.pass(200);
  }
  expect(told).toEqual([]);
  await timers.pass(100);
  expect(told).toEqual(['fields a', 'rows a']);

  // Nothing is reported for a table that is no longer shown or followed.
  move('a', '5', '5');
  marks.follow(['b'], source);
  move('b', '5');
  marks.follow(['b'], null);
  await timers.pass(1000);
  expect([told.length, watches.size]).toEqual([2, 0]);

  // The change is reported when the table is shown again.
  marks.follow(['a'], source);
  // The last reported mark of `a` has rows 4 and fields 2. The mark with 5 and 5 was dropped
  // before its report and must not count as reported, or the fields, still at 5, would be missed
  // here.
  move('a', '6', '5');
  await timers.pass(300);
  expect(told.splice(2)).toEqual(['fields a', 'rows a']);
});

test('the first change mark of a table is compared with the time at which the page requested its data', async () => {
  const timers = createHandTimers();
  const HOUR = 3_600_000;
  const at = (time: number) => new Date(time).toISOString();
  await timers.pass(10 * HOUR);
  const openedAt = timers.now();
  let fieldsAskedAt = openedAt - 5 * HOUR;
  const { source, move } = handMarks();
  const told: string[] = [];
  const marks = createTableChangeMarkWatches({
    listeners: () => ({ rowsChanged: () => told.push('rows'), fieldsChanged: () => told.push('fields') }),
    fieldsAskedAt: () => fieldsAskedAt,
    timers,
  });
  // Needs a new table id for each call, since a table with a reported mark is compared with that
  // mark and not with the request times.
  const toldOf = async (tableId: string, rows: number, fields: number) => {
    marks.follow([tableId], source);
    move(tableId, at(rows), at(fields), at(0));
    await timers.pass(300);
    return told.splice(0);
  };

  expect(await toldOf('unchanged', openedAt - HOUR, openedAt - 6 * HOUR)).toEqual([]);
  // One hour before the opening is four hours after the fields were requested, so the fields are
  // unread, while rows of the same time are already on the page.
  expect(await toldOf('new field before the visit', openedAt - HOUR, openedAt - HOUR)).toEqual(['fields']);
  // The list of views, without which no table is followed, may come long after the rows.
  await timers.pass(HOUR);
  expect(await toldOf('rows before it was followed', openedAt + 1, openedAt - 6 * HOUR)).toEqual(['rows']);
  // A later request does not move the limit past the opening, because the earlier of the two times
  // counts.
  fieldsAskedAt = timers.now();
  expect(await toldOf('fields read since', openedAt - HOUR, openedAt - HOUR)).toEqual([]);
});

test('updates run one after another, and while a dialog is open the tables and views are only read for changed permissions', async () => {
  const timers = createHandTimers();
  const rows = handCalls<[], boolean>();
  const lists = handCalls<[], boolean>();
  let boxOpen = false;
  let ended = 0;
  const live = createLiveReread(
    { readRows: rows, readLists: lists, holdsLists: () => boxOpen, ended: () => ended++ },
    timers,
  );
  const stop = live.start();
  const reads = () => [lists.calls.length, rows.calls.length, ended];

  live.rowsChanged();
  live.listsChanged();
  live.rowsChanged();
  await expect.poll(reads).toEqual([1, 0, 0]);
  // This change arrives while the lists are being read. The row read that follows does not settle
  // it, so a second one is expected.
  live.rowsChanged();
  await lists.at(0).answer(true);
  expect(reads()).toEqual([1, 1, 0]);
  await rows.at(0).answer(true);
  expect(reads()).toEqual([1, 2, 1]);
  await rows.at(1).answer(true);
  expect(reads()).toEqual([1, 2, 2]);

  boxOpen = true;
  live.listsChanged();
  await expect.poll(reads).toEqual([1, 3, 2]);
  await rows.at(2).answer(true);
  // Released once with the dialog still open and twice after it closed: together this leads to one
  // read of the lists.
  live.released();
  boxOpen = false;
  live.released();
  live.released();
  await expect.poll(reads).toEqual([2, 3, 3]);

  // What could not be read is read again after a pause, until the page is left.
  await lists.at(1).answer(false);
  await rows.at(3).answer(true);
  expect(reads()).toEqual([2, 4, 4]);
  await timers.pass(1000);
  expect(reads()).toEqual([3, 4, 4]);
  await lists.at(2).answer(true);
  await rows.at(4).answer(false);
  await timers.pass(2000);
  expect(reads()).toEqual([3, 6, 4]);
  await rows.at(5).answer(true);

  // A dialog must follow the person's permissions while it is open.
  boxOpen = true;
  live.accessChanged();
  await expect.poll(reads).toEqual([4, 6, 5]);
  await lists.at(3).answer(false);
  await rows.at(6).answer(true);
  await timers.pass(1000);
  expect(reads()).toEqual([5, 7, 6]);
  await lists.at(4).answer(true);
  // Stopped while a row read is running, so its failure must not lead to another attempt, even
  // after a minute.
  stop();
  await rows.at(7).answer(false);
  await timers.pass(60_000);
  expect(reads()).toEqual([5, 8, 6]);
});

test('the channel of each table on the screen is joined once for each connection', () => {
  const steps: string[] = [];
  // The log keeps the last character of the channel name, so the tests need table ids of one
  // character. The methods of the channel return it so that calls can be chained.
  const socketOf = (name: string) => {
    const listen = () => channel;
    const channel = { listen, stopListening: listen, listenToAll: listen, stopListeningToAll: listen };
    return {
      join: (joined: string) => (steps.push(`${name} joins ${joined.at(-1)}`), channel),
      leave: (left: string) => void steps.push(`${name} leaves ${left.at(-1)}`),
    };
  };
  const stepsOf = (act: () => void) => {
    steps.length = 0;
    act();
    return [...steps];
  };
  const [first, second] = [socketOf('first'), socketOf('second')];
  const channels = createTableChannels(() => ({}));

  expect(stepsOf(() => channels.follow(['a', 'b'], null))).toEqual([]);
  expect(stepsOf(() => channels.follow(['a', 'b'], first))).toEqual(['first joins a', 'first joins b']);
  expect(stepsOf(() => channels.follow(['c', 'b'], first))).toEqual(['first leaves a', 'first joins c']);
  // A channel belongs to its connection, so even `b`, which stays on the screen, is left on the
  // first socket and joined on the second.
  expect(stepsOf(() => channels.follow(['b'], second))).toEqual([
    'first leaves b',
    'first leaves c',
    'second joins b',
  ]);
  expect(stepsOf(channels.stopAll)).toEqual(['second leaves b']);
  expect(stepsOf(() => channels.follow(['b'], second))).toEqual(['second joins b']);
});
