/*
 * Checks the calendar's handling of days: which days an event covers, how events are grouped and
 * put into lanes, and what moving, stretching or creating one does to its times. Small helpers
 * build events from short texts such as "03T10:00", a time in October 2026. Most expectations are
 * in Taipei time, and the last big test repeats a move there and back in several zones. The time
 * zone of the process is reset before each test, so no result depends on the order of the tests.
 */
import { parseDate, resetLocalTimeZone } from '@internationalized/date';
import { beforeEach, expect, test } from 'vitest';
import { boardWeeksOf, monthReadWindow } from './board-weeks';
import { barClockOf } from './calendar-text';
import type { CalendarEvent } from './calendar-event';
import { movedEventOf, stretchedEventOf, toEventChange } from './event-change';
import { eventDaysOf, groupByDay } from './event-days';
import { nextHourRange, selectionToFormRange } from './form-range';
import { weekBarsOf } from './week-bars';
import { dayKeyOf, dayKeysBetween, dayNumberOf, startOfDayIn } from './zone-days';

// Another test may have changed the time zone of this process.
beforeEach(resetLocalTimeZone);

/**
 * Must agree with the fixed +08:00 that `at` adds to a text with a time.
 */
const TAIPEI = 'Asia/Taipei';
/**
 * Taipei has no summer time, Lord Howe shifts by only half an hour, and Santiago changes its
 * clocks at midnight, so a day there can begin at 01:00.
 */
const ZONES = [TAIPEI, 'America/New_York', 'America/Santiago', 'Australia/Lord_Howe', 'Pacific/Kiritimati'];

/**
 * The days on which a moved event lands and loses its time. A zone without an entry is expected to
 * have none.
 */
const DAYS_WITHOUT_0215: Record<string, string[]> = {
  'America/New_York': ['2026-03-08', '2027-03-14'],
  'Australia/Lord_Howe': ['2026-10-04'],
};

/** The instant of a time in Taipei, or of the start of a day in the given zone. */
const at = (text: string, zone = TAIPEI) =>
  text.length === 10
    ? startOfDayIn(parseDate(text), zone).toISOString()
    : new Date(`${text}:00+08:00`).toISOString();

const event = (start: string, end: string | null = null, id = start): CalendarEvent => ({
  id,
  title: id,
  start,
  end,
  color: null,
  extendedProps: {
    rowId: 'row',
    viewId: 'view',
    fieldId: 1,
    isRange: true,
    editable: true,
    canDeleteForever: false,
  },
});
/**
 * "03" gives a date of ten characters, which `at` reads as the start of that day. A missing end
 * stays null.
 */
const october = (start: string, end: string | null = null, id = start) =>
  event(at(`2026-10-${start}`), end && at(`2026-10-${end}`), id);
const daysOf = (one: CalendarEvent, zone = TAIPEI) => {
  const days = eventDaysOf(one, zone);
  // Cuts "2026-10-03" down to "03".
  return days && dayKeysBetween(dayKeyOf(days.first), dayKeyOf(days.last)).map((key) => key.slice(8));
};

// An end at midnight still counts its own day, so "07T22:00" to "08" covers both. An end before
// the start is ignored, and the event stays on its first day.
test.each([
  ['03', '05', ['03', '04', '05']],
  ['03', null, ['03']],
  ['07T22:00', '08T00:01', ['07', '08']],
  ['07T22:00', '08', ['07', '08']],
  ['07T09:00', '07T23:59', ['07']],
  ['07T09:00', '05T09:00', ['07']],
])('an event from %s to %s is on its days', (start, end, days) => {
  expect(daysOf(october(start, end))).toEqual(days);
});

test('groups the events by the days of a window, and leaves out other days', () => {
  // The window's end is exclusive, so the event on the 8th is left out.
  const [from, to] = [new Date(at('2026-10-05')), new Date(at('2026-10-08'))];
  const long = event(at('1026-10-05'), at('3026-10-05'), 'long');
  // An unreadable start drops the event, while an unreadable end leaves it on its first day. "b"
  // and "a" start at the same time and keep the order given here.
  const events = [
    october('07T09:00', null, 'b'),
    october('07T09:00', null, 'a'),
    october('01', '06', 'begun'),
    october('08', null, 'late'),
    event('soon', null),
    event(at('2026-10-07T08:00'), 'later', 'early'),
  ];
  const groups = groupByDay(events, from, to, TAIPEI);
  expect(groups.map(({ key, events: held }) => [key, ...held.map(({ id }) => id)])).toEqual([
    ['2026-10-05', 'begun'],
    ['2026-10-06', 'begun'],
    ['2026-10-07', 'early', 'b', 'a'],
  ]);
  // An event of two thousand years must still give only the three days of the window.
  expect(groupByDay([long], from, to, TAIPEI)).toHaveLength(3);
});

test('puts the events of a week into lanes', () => {
  const week = dayKeysBetween('2026-10-05', '2026-10-11').map(parseDate);
  const bars = weekBarsOf(
    week,
    [
      october('09', null, 'friday'),
      october('06', null, 'tuesday'),
      october('12', null, 'next week'),
      october('05', '07', 'three days'),
      october('01', '20', 'through'),
    ],
    TAIPEI,
  );
  // Friday takes lane 1 again, because the bar of three days ends in column 2 and Friday is column
  // 4. Tuesday overlaps both longer bars and needs lane 2.
  expect(bars.map(({ event: { id }, startColumn, span, lane }) => [id, startColumn, span, lane])).toEqual([
    ['through', 0, 7, 0],
    ['three days', 0, 3, 1],
    ['tuesday', 1, 1, 2],
    ['friday', 4, 1, 1],
  ]);
  expect(bars[0]).toMatchObject({ continuesBefore: true, continuesAfter: true });
  expect(bars[1]).toMatchObject({ continuesBefore: false, continuesAfter: false });
});

test('a month has six weeks, and its events are read from the first to the last of these days', () => {
  const today = parseDate('2026-10-08');
  const february = boardWeeksOf({ month: parseDate('2027-02-14'), today, weekStart: 'monday' });
  // This February is exactly four weeks from Monday to Sunday, so the last two of the six rows are
  // March.
  expect(february.map(([monday]) => monday?.key)).toEqual(
    ['02-01', '02-08', '02-15', '02-22', '03-01', '03-08'].map((day) => `2027-${day}`),
  );
  const weeks = boardWeeksOf({ month: today, today, weekStart: 'monday' });
  expect(weeks.flat().filter(({ isToday }) => isToday)).toHaveLength(1);
  expect(weeks.flat().filter(({ inMonth }) => inMonth)).toHaveLength(31);
  const dates = weeks.map((week) => week.map(({ date }) => date));
  expect(monthReadWindow(dates, TAIPEI)).toEqual({ start: at('2026-09-28'), end: at('2026-11-09') });
  expect(() => monthReadWindow([], TAIPEI)).toThrow('A month has at least one week.');
});

// The end keeps its clock on the new day. Without an end, the event is taken to last one hour, cut
// off at 23:59 if that would pass midnight. A day before the start counts as the start's day. Null
// is expected where this changes nothing or would put the end before the start, as 09:00 would be
// for an event from 10:00.
test.each([
  ['03T10:00', '03T11:00', '05', '05T11:00'],
  ['03T10:00', '03T11:00', '01', null],
  ['03T10:00', '05T11:00', '01', '03T11:00'],
  ['03T10:00', null, '04', '04T11:00'],
  ['03T23:00', null, '04', '04T23:59'],
  ['03T23:30', null, '04', '04T23:59'],
  ['03T10:00', '05T09:00', '03', null],
  // Days without a time.
  ['03', '05', '03', '03'],
  ['03', '03', '05', '05'],
  ['03', null, '05', '05'],
])('an event from %s to %s stretched to the %s ends at %s', (start, end, day, newEnd) => {
  const stretched = stretchedEventOf(october(start, end), `2026-10-${day}`, TAIPEI);
  expect(stretched?.end ?? null).toBe(newEnd && at(`2026-10-${newEnd}`));
});

test('a range that lost its end during a drag is not saved', () => {
  const [open, whole] = [october('03'), october('03', '05')];
  // The event had an end before and has none now, so saving it would erase the end. One that never
  // had an end is still saved.
  expect(toEventChange(whole, open)).toBeNull();
  expect(toEventChange(open, open)).toMatchObject({ rowId: 'row', end: null });
});

test('a new event starts at the next full hour, or covers the picked days', () => {
  const next = (now: string, zone = TAIPEI) => {
    const { start, end } = nextHourRange(new Date(now), zone);
    return `${start} ${end}`;
  };
  // At exactly 14:00 the next hour is 15:00, not 14:00. A start at 23:00 ends at 23:59 to stay on
  // its day.
  expect(next('2026-10-08T14:20+08:00')).toBe('2026-10-08T15:00 2026-10-08T16:00');
  expect(next('2026-10-08T14:00+08:00')).toBe('2026-10-08T15:00 2026-10-08T16:00');
  expect(next('2026-10-08T22:20+08:00')).toBe('2026-10-08T23:00 2026-10-08T23:59');
  expect(next('2026-10-08T23:30+08:00')).toBe('2026-10-09T00:00 2026-10-09T01:00');
  // New York's clocks go from 02:00 to 03:00 that night, so 03:00 is the next full hour after
  // 01:30.
  expect(next('2026-03-08T01:30-05:00', 'America/New_York')).toBe('2026-03-08T03:00 2026-03-08T04:00');

  const [first, last] = [new Date(at('2026-10-08')), new Date(at('2026-10-09'))];
  // The second day is included, so the range ends at 23:59 on the 9th.
  expect(selectionToFormRange(first, last, true, TAIPEI)).toEqual({
    start: '2026-10-08T00:00',
    end: '2026-10-09T23:59',
    zone: TAIPEI,
  });
});

test('an event of whole days has no clock, and one that starts at midnight has', () => {
  const clockUntil = (end: string | null) => barClockOf({ start: at('2026-10-08'), end }, TAIPEI);
  // No end, the next midnight and 23:59 all count as whole days. Only the end at 02:00 makes the
  // clock appear.
  const ends = [null, at('2026-10-09'), '2026-10-08T23:59+08:00', '2026-10-08T02:00+08:00'];
  expect(ends.map(clockUntil)).toEqual(['', '', '', '00:00']);
});

test.each(ZONES)('an event that is moved to any day of a year and back keeps its time, in %s', (zone) => {
  const dayAfter = (key: string, days: number) => dayKeyOf(dayNumberOf(key) + days);
  const clocks = new Intl.DateTimeFormat('en-GB', { timeZone: zone, timeStyle: 'short' });
  const clockOf = (text: string) => clocks.format(new Date(text));
  const spanOf = (one: CalendarEvent) => {
    const { first, last } = eventDaysOf(one, zone)!;
    return [first, last];
  };
  const changedClocks: string[] = [];

  dayKeysBetween('2026-01-01', '2026-12-31').forEach((key, index) => {
    const [midnight, nextMidnight] = [at(key, zone), at(dayAfter(key, 1), zone)];
    // This is 02:15 unless the clocks change earlier that night.
    const timed = new Date(Date.parse(midnight) + 2.25 * 3_600_000).toISOString();
    const lastMinute = new Date(Date.parse(nextMidnight) - 60_000).toISOString();
    // Alternates short moves with one of about half a year, which crosses clock changes. 9 March
    // has index 67, so it moves by -1 onto 8 March, where New York has no 02:15.
    const days = [1, -1, 183][index % 3]!;

    // The first event ends at the next midnight, whose day counts too, hence a length of 2.
    for (const [one, length] of [
      [event(midnight, nextMidnight), 2],
      [event(timed, lastMinute), 1],
    ] as const) {
      const first = dayNumberOf(key);
      const last = first + length - 1;
      expect(spanOf(one)).toEqual([first, last]);
      const moved = movedEventOf(one, days, zone);
      expect(spanOf(moved)).toEqual([first + days, last + days]);
      const back = movedEventOf(moved, -days, zone);
      expect(spanOf(back)).toEqual([first, last]);
      // Records the day the event was moved to, since that is where its time was lost.
      if (clockOf(back.start) !== clockOf(one.start)) changedClocks.push(dayAfter(key, days));
    }
  });
  // The clocks skip 02:15 on these days. On all others the event keeps its time.
  expect(changedClocks).toEqual(DAYS_WITHOUT_0215[zone] ?? []);
});

test('an event that is put back on its day is not changed, however the site writes its time', () => {
  const event = { start: '2026-10-08T06:00:00Z', end: '2026-10-08T07:00:00+00:00' } as CalendarEvent;
  // `toBe` demands the same object, so the times must not even be rewritten in another notation.
  expect(movedEventOf(event, 0, TAIPEI)).toBe(event);
});
