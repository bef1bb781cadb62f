/*
 * Opens row bodies against a site and a device that are plain objects, and checks when the stored
 * copy is enough, what is requested otherwise, and what the copy holds afterwards. A test changes
 * the log, the change mark or the failure by hand and opens the row again, while `reads` records
 * what each request asked for. The device is shared by all opens of one test, and its timers only
 * advance when the test lets time pass.
 */
import type { RowUpdateLogAnswer } from '@velmora/core/custom-data/row/row-body-requests';
import {
  ROW_BODY_COPY_MAX_CHARACTERS,
  UNKNOWN_BODIES_MARK,
  type BodiesMark,
  type RowBodyCopy,
} from '@velmora/core/custom-data/row-body-copy';
import { HttpError } from '@velmora/core/http/http-client';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openRowBody } from './open-row-body';

beforeEach(() => {
  // Restored when the test finishes, even if it fails, so the silence does not leak into the next
  // one.
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warned.mockRestore());
});

/** The stored updates of a row on the site, and a device that reads them. */
function openDevice() {
  const timers = createHandTimers();
  const site = { log: [] as string[], more: {} as Partial<RowUpdateLogAnswer>, fails: null as Error | null };
  const device = { copy: null as RowBodyCopy | null, mark: UNKNOWN_BODIES_MARK as BodiesMark };
  const watching = new Set<(mark: BodiesMark) => void>();
  /** What each read requested. `null` means all updates. */
  const reads: (number | null)[] = [];

  const cache = {
    // Copies go in and out as clones, so an opened body cannot alter the stored one through an
    // object it still holds.
    read: async () => structuredClone(device.copy),
    write: async (_person: string, _row: string, copy: RowBodyCopy) =>
      void (device.copy = structuredClone(copy)),
    append: async (_person: string, _row: string, payload: string) => void device.copy?.extra.push(payload),
    forget: async () => void (device.copy = null),
    mark: async () => device.mark,
    watchMark(_person: string, _table: string, listener: (mark: BodiesMark) => void) {
      watching.add(listener);
      return () => void watching.delete(listener);
    },
  };

  return {
    site,
    device,
    reads,
    timers,
    /** Does what the sync does when it brings a new change mark. */
    moveMark(time: string) {
      // Set before the listeners run, so one that asks the cache for the mark gets the new one.
      device.mark = { known: true, bodiesChangedAt: time };
      watching.forEach((listener) => listener(device.mark));
    },
    async open({ tableId = 't1', hasGap = false } = {}) {
      const drawn: string[] = [];
      const opened = await openRowBody({
        cache,
        personId: 'lin',
        rowId: 'r',
        tableId,
        timers,
        hasGap: () => hasGap,
        draw: (updates) => drawn.push(...updates),
        async read(held) {
          reads.push(held?.after ?? null);
          if (site.fails) throw site.fails;
          // Ids are positions in the log here. A device that holds 2 updates up to id 2 has
          // exactly the start of the log and gets `slice(2)`. If the two numbers differ, or
          // nothing is held, the whole log is sent and `after` is null.
          const isLater = held !== undefined && held.after === held.count;
          return {
            updates: site.log.slice(isLater ? held.after : 0),
            content: null,
            bodyWrittenOutside: false,
            lastId: site.log.length || null,
            after: isLater ? held.after : null,
            ...site.more,
          };
        },
      });
      // Payloads that arrive while the body is open are added to the same list as those drawn at
      // opening.
      onTestFinished(opened.follow((payload) => drawn.push(payload)));
      return { ...opened, drawn };
    },
  };
}

test('a body opens without a request if its table has not changed, and otherwise requests only new updates', async () => {
  const { site, device, reads, moveMark, open } = openDevice();
  site.log = ['a', 'b'];
  moveMark('1');
  expect((await open()).loaded.updates).toEqual(['a', 'b']);
  const second = await open();
  expect({ drawn: second.drawn, updates: second.loaded.updates, reads }).toEqual({
    drawn: ['a', 'b'],
    updates: ['a', 'b'],
    reads: [null],
  });

  // The copy has a and b, and c is kept apart in `extra`. The next read asks for what follows id 2
  // and brings c and d, yet c must appear only once.
  second.add('c');
  site.log = ['a', 'b', 'c', 'd'];
  moveMark('2');
  const third = await open();
  expect({ drawn: third.drawn, updates: third.loaded.updates, reads }).toEqual({
    drawn: ['a', 'b', 'c', 'd'],
    updates: ['a', 'b', 'c', 'd'],
    reads: [null, 2],
  });
  await expect.poll(() => device.copy).toMatchObject({ updates: site.log, lastId: 4, extra: [] });

  // The mark has not moved since the last read, but another table or a reported gap still leads to
  // a request, each time only for what follows id 4.
  await open({ tableId: 't2' });
  await open({ hasGap: true });
  expect(reads).toEqual([null, 2, 4, 4]);
});

test('an open body follows the change mark of its table, with one read for several changes', async () => {
  const { site, timers, reads, moveMark, open, device } = openDevice();
  moveMark('1');
  const { drawn, add } = await open();
  add('mine');
  site.log = ['mine', 'theirs'];
  for (const time of ['2', '3', '4']) moveMark(time);
  await timers.pass(60_000);
  // Three moves of the mark cause one more read. The log was empty at the first read, so there was
  // no last id and the second asks for everything again. It brings both updates, but only the
  // foreign one is drawn.
  expect([drawn, reads]).toEqual([['theirs'], [null, null]]);
  await expect.poll(() => device.copy).toMatchObject({ updates: site.log, extra: [], mark: device.mark });
});

test('the copy is used while the site fails, and deleted once the person may no longer see the row', async () => {
  const { site, device, open } = openDevice();
  site.log = ['a'];
  (await open()).add('sent');
  await expect.poll(() => device.copy?.extra).toEqual(['sent']);
  site.fails = new HttpError(503, '', null);
  // The mark was never moved and is still unknown, so the site is asked. The answer 503 lets the
  // copy stand in, including the update that is only in `extra`.
  expect((await open()).loaded).toMatchObject({ updates: ['a', 'sent'], standsIn: true });

  site.fails = new HttpError(403, '', null);
  await expect(open()).rejects.toBe(site.fails);
  await expect.poll(() => device.copy).toBeNull();
});

test.each<[string, Partial<RowUpdateLogAnswer>]>([
  ['whose last id is missing', { lastId: undefined }],
  ['that was written outside the editor', { bodyWrittenOutside: true, content: bodyOf('改寫') }],
  ['that is too long', { updates: ['a', 'x'.repeat(ROW_BODY_COPY_MAX_CHARACTERS)] }],
])('no copy is stored of a body %s', async (_, more) => {
  // The first open gets an ordinary answer, and only the second gets the special one. The body
  // must still open with its updates, while the copy has to be gone, also after another update was
  // added.
  const { site, device, open } = openDevice();
  site.log = ['a'];
  await open();
  site.more = more;
  const { add, loaded } = await open();
  add('b');
  expect(loaded.updates[0]).toBe('a');
  await expect.poll(() => device.copy).toBeNull();
});

test('a body without updates is always read from the site, because opening it would write the first ones', async () => {
  // The mark stays the same between the two opens, which spares the request for a body that has
  // updates.
  const { site, moveMark, reads, open } = openDevice();
  site.more = { content: bodyOf('一') };
  moveMark('1');
  await open();
  await open();
  expect(reads).toEqual([null, null]);
});
