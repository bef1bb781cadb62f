/*
 * Tests the schedule window without a browser, with a fixed clock and a fake feed. `openWindow`
 * either answers reads from a list or holds them until the test answers or fails them, which makes
 * the order of overlapping calls exact. The recorded days show which parts were read, and the
 * store shows what was kept.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { dayKeyIn } from '@velmora/core/calendar/zone-days';
import { expect, test } from 'vitest';
import { createScheduleWindow } from './schedule-window';

const zone = 'Asia/Taipei';
/**
 * The first read covers 42 days. Its second date is the exclusive end, so 11 April is the last day
 * in it.
 */
const FIRST = '2027-03-01 2027-04-12';

/**
 * Without an end, the event belongs to the one day given. The id defaults to that day, which lets
 * the tests compare ids with dates.
 */
const eventOn = (day: string, id = day): CalendarEvent => ({
  id,
  title: id,
  start: `${day}T09:00:00+08:00`,
  end: null,
  color: null,
  extendedProps: {
    rowId: id,
    fieldId: 1,
    viewId: '1',
    isRange: false,
    editable: true,
    canDeleteForever: false,
  },
});

/**
 * A schedule window for the tests. `asked` records the days of each read. Without `events`, a read waits in `waiting`
 * until the test answers it.
 */
function openWindow(events: readonly CalendarEvent[] | null = null) {
  const asked: string[] = [];
  const waiting: { answer(events: CalendarEvent[]): void; fail(error: Error): void }[] = [];
  const store = createScheduleWindow({
    zone,
    // The clock says 14:00, yet the window begins at the start of that day in the zone.
    now: () => new Date('2027-03-01T14:00:00+08:00'),
    feed: () => (start, end) => {
      asked.push([start, end].map((instant) => dayKeyIn(new Date(instant), zone)).join(' '));
      if (events) {
        // Compares dates, not strings, because the events carry an offset of +08:00 and the feed
        // gets UTC texts. The start is included and the end is not.
        const among = ({ start: at }: CalendarEvent) =>
          new Date(at) >= new Date(start) && new Date(at) < new Date(end);
        return Promise.resolve(events.filter(among));
      }
      return new Promise((answer, fail) => waiting.push({ answer, fail }));
    },
  });
  const ids = () => [...store.getState().events.keys()];
  // The spread copies the state at creation. The actions stay usable, but values that change must
  // be read from `store.getState()`.
  return { asked, waiting, store, ids, ...store.getState() };
}

test('days whose read failed are read before later ones', async () => {
  const { asked, waiting, store, ids, start, loadForward } = openWindow();
  const first = start();
  // The feed is called synchronously within `start`, so the read is already waiting here.
  waiting[0]!.fail(new Error('讀不到'));
  await first;
  expect(store.getState()).toMatchObject({ failed: '讀不到', settled: true, loading: false });

  // The failed days come first, then the growth. The second read follows an await, hence the poll.
  const next = loadForward();
  waiting[1]!.answer([eventOn('2027-03-02')]);
  await expect.poll(() => waiting).toHaveLength(3);
  waiting[2]!.answer([eventOn('2027-04-20')]);
  await next;
  expect(asked).toEqual([FIRST, FIRST, '2027-04-12 2027-05-24']);
  expect([ids(), store.getState().failed]).toEqual([['2027-03-02', '2027-04-20'], '']);
});

test('a reload during a read runs once after it, covers all requested days, and removes old events', async () => {
  const { asked, waiting, store, ids, start, loadForward, reload } = openWindow();
  const first = start();
  waiting[0]!.answer([eventOn('2027-03-02', '舊')]);
  await first;

  const read = loadForward();
  await expect.poll(() => waiting).toHaveLength(2);
  // Does nothing, as a read is running. The two reloads after it set the same flags and lead to
  // one further read.
  void loadForward();
  void reload();
  void reload();
  waiting[1]!.answer([eventOn('2027-04-20', '也舊')]);
  await expect.poll(() => waiting).toHaveLength(3);
  // The late answer is dropped because a reload was requested, but the window has already grown to
  // 24 May. The reread therefore covers the grown range.
  expect(ids()).toEqual(['舊']);
  waiting[2]!.fail(new Error('讀不到'));
  await read;
  expect([ids(), store.getState().failed]).toEqual([['舊'], '讀不到']);

  // The failed reload left the old events in place. This call repeats the whole read, replaces
  // them, and then extends the window.
  const again = loadForward();
  waiting[3]!.answer([eventOn('2027-04-20', '新')]);
  await expect.poll(() => waiting).toHaveLength(5);
  expect(ids()).toEqual(['新']);
  waiting[4]!.answer([eventOn('2027-06-01')]);
  await again;
  const grown = '2027-03-01 2027-05-24';
  expect(asked).toEqual([FIRST, '2027-04-12 2027-05-24', grown, grown, '2027-05-24 2027-07-05']);
});

test('reads continue up to the next event, and stop after a year without one', async () => {
  const { asked, store, ids, start, loadForward, loadBackward } = openWindow([
    eventOn('2026-11-20'),
    eventOn('2027-09-01'),
    eventOn('2029-01-01'),
  ]);
  await start();
  // Four steps are needed: the fourth runs from 16 August to 27 September and contains the event.
  await loadForward();
  expect([ids(), store.getState().endedBy]).toEqual([['2027-09-01'], null]);
  // Nine steps of 42 days are 378 days, which end on 9 October 2028, before the next event. The
  // following call finds it in its third step.
  await loadForward();
  expect([ids(), store.getState().endedBy]).toEqual([['2027-09-01'], 'no-events']);
  await loadForward();
  expect([ids(), store.getState().endedBy]).toEqual([['2027-09-01', '2029-01-01'], null]);

  // Empties the same array that the feed writes to, so the next check sees the backward reads
  // alone.
  asked.length = 0;
  await loadBackward();
  expect(asked).toEqual(['2027-01-18 2027-03-01', '2026-12-07 2027-01-18', '2026-10-26 2026-12-07']);
  expect(ids()).toContain('2026-11-20');
});

test('offline, reading ends with the last stored days, and continues when the site has sent them', async () => {
  const device = { isComplete: true };
  const asked: string[] = [];
  const store = createScheduleWindow({
    zone,
    now: () => new Date('2027-03-01T14:00:00+08:00'),
    isComplete: () => device.isComplete,
    feed: () => async (start) => {
      asked.push(dayKeyIn(new Date(start), zone));
      // Turns false at the third read and then stays false, as `&&=` does not evaluate its right
      // side again.
      device.isComplete &&= asked.length < 3;
      return asked.length === 3 ? [eventOn('2027-05-25')] : [];
    },
  });
  const { start, loadForward, reload } = store.getState();
  await start();
  await loadForward();
  expect(asked).toEqual(['2027-03-01', '2027-04-12', '2027-05-24']);
  expect([...store.getState().events.keys()]).toEqual(['2027-05-25']);
  // The third response contains an event and is kept, but the end is marked because the response
  // was incomplete.
  expect(store.getState().endedBy).toBe('not-stored');

  device.isComplete = true;
  // Without this, the reload would count as the fourth read and the feed would report an
  // incomplete response again.
  asked.length = 0;
  await reload();
  expect(store.getState().endedBy).toBeNull();
});
