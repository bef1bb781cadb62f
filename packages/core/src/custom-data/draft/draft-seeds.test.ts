/*
 * Checks how the opening values of a new row come about. The default values of a view's layout are
 * worked out first, the range picked in a calendar and the overrides then replace them, and fields
 * that the person may not edit are dropped last. Most tests call one of these steps alone, and two
 * run draftSeedsOf, which joins them. The shared instants below are built in the device's time
 * zone, so the expected values hold wherever the tests run.
 */
import { getLocalTimeZone } from '@internationalized/date';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape } from '../../custom-table/table/custom-table';
import { fieldLayoutEntryShape } from '../../custom-table/field-layout/field-layout';
import type { DatetimeMode } from '../../datetime/datetime-field';
import { calendarSeedValue } from './calendar-seed';
import { defaultValuesOf, seededValue } from './default-values';
import { draftSeedsOf } from './draft-seeds';

const lin = { id: 'lin', name: '林', avatarUrl: null };
/**
 * The 59 seconds matter: `minute` below has none, so a seed that kept them would fail. Months
 * count from 0, so 6 is July.
 */
const now = new Date(2026, 6, 24, 14, 30, 59);
const zone = getLocalTimeZone();
const minute = new Date(2026, 6, 24, 14, 30).toISOString();
const day = new Date(2026, 6, 24).toISOString();

test('a new row starts with the default values of its view', () => {
  // The index becomes the id: 0 is a plain text field, 1 a hidden one, 2 a relation and 3 a
  // person. No field has the id 9 that the layout also names.
  const fields = ['string', 'string', 'relation', 'user'].map((type, id) => ({
    id,
    type,
    is_hidden: id === 1,
  }));
  const table = v.parse(customTableShape, { id: 't', name: '書', fields });
  // `hidden` on a layout entry does not stop its default value. Only the title is trimmed,
  // full-width space included, while the body and field 0 keep their spaces.
  const layout = [
    { entry: 'title', default_value: ' 早安　' },
    { entry: 'content', default_value: ' 一\n\n二 ', hidden: true },
    { entry: 'field:0', default_value: ' a ', hidden: true },
    { entry: 'field:1', default_value: 'disabled' },
    { entry: 'field:2', default_value: 'a link' },
    { entry: 'field:3', default_value: 'current_user' },
    { entry: 'field:9', default_value: 'gone' },
  ].map((entry) => v.parse(fieldLayoutEntryShape, entry));

  // With nobody signed in, the current person resolves to null, and field 3 gets no entry at all
  // instead of an empty one.
  const signedOut = defaultValuesOf(table, layout, { person: null, now });
  expect(signedOut).toEqual({ title: '早安', body: ' 一\n\n二 ', fields: new Map([[0, ' a ']]) });
  expect(defaultValuesOf(table, layout, { person: lin, now }).fields.get(3)).toBe(lin);
  // A title of nothing but a full-width space is trimmed to an empty string, which becomes null.
  const blank = v.parse(fieldLayoutEntryShape, { entry: 'title', default_value: '　' });
  expect(defaultValuesOf(table, [blank], { person: null, now }).title).toBeNull();
});

// Every case has `is_multiple` set. In the first, the placeholder, the copy of `lin` and the bare
// id 'lin' share one id, so the first of them stays, followed by 'may'. The word 'now' is a
// placeholder for datetime fields alone; a text field keeps it as text, put in a list.
test.each<[string, DatetimeMode, unknown, unknown]>([
  ['user', 'date', ['current_user', 'may', { ...lin }, 'lin'], [lin, 'may']],
  ['user', 'date', 'current_user', [lin]],
  ['datetime', 'date', 'now', day],
  ['datetime', 'range', 'now', { start: minute, end: null }],
  ['datetime', 'datetime', 'now', minute],
  ['datetime', 'datetime', day, day],
  ['string', 'date', 'now', ['now']],
])('the default value of a %s field in the mode %s: %j', (type, datetime_mode, value, seeded) => {
  expect(seededValue({ type, is_multiple: true, datetime_mode }, value, { person: lin, now })).toEqual(
    seeded,
  );
});

test('a default value from before a change of 單多選 is converted to what the field takes now', () => {
  const seed = (is_multiple: boolean, value: unknown) =>
    seededValue({ type: 'select', is_multiple, datetime_mode: 'date' }, value, { person: lin, now });
  expect(seed(true, 'red')).toEqual(['red']);
  expect(seed(false, ['red', 'blue'])).toBe('red');
});

/**
 * With 'red' as the sole option, 'gone' is dropped from a list, and a single value of 'gone'
 * leaves nothing.
 */
const options = [{ id: 'red', name: '紅' }];
test.each([
  [{ type: 'select', options, is_multiple: false }, 'gone', null],
  [{ type: 'select', options, is_multiple: true }, ['gone', 'red'], ['red']],
  [{ type: 'number', is_multiple: false }, '早安', null],
  [{ type: 'url', is_multiple: false }, '早安', null],
  [{ type: 'checkbox', is_multiple: false }, 'red', null],
  [{ type: 'user', is_multiple: false }, { id: '早安', name: null }, null],
])('a new row of %j gets the valid part of the default %j', (field, kept, seeded) => {
  expect(seededValue({ datetime_mode: 'date', ...field }, kept, { person: lin, now })).toEqual(seeded);
});

// An end of 23:59 on the day of the start means one whole day and gives a null end, but on the
// next day it is kept. The modes 'date' and 'datetime' ignore the end.
test.each<[DatetimeMode, string, string, unknown]>([
  ['range', '2026-07-24T00:00', '2026-07-24T23:59', { start: day, end: null }],
  [
    'range',
    '2026-07-24T00:00',
    '2026-07-25T23:59',
    { start: day, end: new Date(2026, 6, 25, 23, 59).toISOString() },
  ],
  ['date', '2026-07-24T14:30', '2026-07-24T15:30', day],
  ['datetime', '2026-07-24T14:30', '2026-07-24T15:30', minute],
])(
  'a field in the mode %s gets its value from the range %s to %s in the calendar',
  (datetime_mode, start, end, value) => {
    const fields = [{ id: 1, datetime_mode }];
    expect(calendarSeedValue({ fieldId: 1, fields }, { start, end, zone })).toEqual({ fieldId: 1, value });
    expect(calendarSeedValue({ fieldId: 2, fields }, { start, end, zone })).toBeNull();
  },
);

// Whole days carry no times, so the field's limits fill them in; without limits the end is not
// after the start and becomes null. Otherwise times are clamped, as 18:30 to 18:00, and a range
// that ends on a later day, even at 00:00, stops at 23:59 of the first.
test.each([
  [{}, '2026-07-24T00:00', '2026-07-26T23:59', day, null],
  [{ min: '09:00', max: '18:00' }, '2026-07-24T00:00', '2026-07-26T23:59', '09:00', '18:00'],
  [{ min: '09:00', max: '18:00' }, '2026-07-24T17:30', '2026-07-24T18:30', '17:30', '18:00'],
  [{}, '2026-07-24T23:00', '2026-07-25T00:00', '23:00', '23:59'],
])(
  'a range within one day, with the limits %j, is changed from %s – %s to %s – %s',
  (limits: { min?: string; max?: string }, start, end, from, to) => {
    const fields = [
      {
        id: 1,
        datetime_mode: 'range' as const,
        datetime_same_day: true,
        datetime_min_time: limits.min ?? null,
        datetime_max_time: limits.max ?? null,
      },
    ];
    // Five characters are a clock time on the picked day, read in the device's zone. The full
    // instant in `day` and null pass through unchanged.
    const at = (time: string | null) =>
      time && time.length === 5 ? new Date(`2026-07-24T${time}`).toISOString() : time;
    expect(calendarSeedValue({ fieldId: 1, fields }, { start, end, zone })?.value).toEqual({
      start: at(from),
      end: at(to),
    });
  },
);

test('a day that was picked in a calendar with another time zone stays the same day there', () => {
  // This zone is 14 hours ahead of UTC, so its 8 October starts at 10:00 UTC on 7 October.
  const range = { start: '2026-10-08T00:00', end: '2026-10-08T23:59', zone: 'Pacific/Kiritimati' };
  const valueIn = (datetime_mode: DatetimeMode) =>
    calendarSeedValue({ fieldId: 1, fields: [{ id: 1, datetime_mode }] }, range)?.value;
  expect(valueIn('date')).toBe('2026-10-07T10:00:00.000Z');
  expect(valueIn('range')).toEqual({ start: '2026-10-07T10:00:00.000Z', end: null });
});

// At 18:30 UTC on 24 July it is already 08:30 on 25 July in that zone, and that day began at 10:00
// UTC on the 24th. The calendar has no field here, so the picked 31 July seeds nothing, but its
// zone still applies to the default.
test('a row that is made in a calendar with another time zone gets the present day of that zone', () => {
  const field = { id: 1, type: 'datetime', datetime_mode: 'date' };
  const { fields } = draftSeedsOf({
    table: v.parse(customTableShape, { id: 't', name: '書', fields: [field] }),
    fieldLayout: [v.parse(fieldLayoutEntryShape, { entry: 'field:1', default_value: 'now' })],
    person: lin,
    now: new Date('2026-07-24T18:30:00Z'),
    calendar: {
      fieldId: null,
      range: { start: '2026-07-31T00:00', end: '2026-07-31T23:59', zone: 'Pacific/Kiritimati' },
    },
    overrides: [],
    editsCard: () => true,
  });
  expect(fields.get(1)).toBe('2026-07-24T10:00:00.000Z');
});

test('the picked range or group replaces the default values, but only in fields that the person may change', () => {
  const fields = [0, 1, 2, 3].map((id) => ({ id, type: id === 0 ? 'datetime' : 'string' }));
  const seeds = draftSeedsOf({
    table: v.parse(customTableShape, { id: 't', name: '書', fields }),
    fieldLayout: ['title', 'field:0', 'field:1', 'field:2', 'field:3'].map((entry) =>
      v.parse(fieldLayoutEntryShape, { entry, default_value: 'kept' }),
    ),
    person: lin,
    now,
    calendar: { fieldId: 0, range: { start: '2026-07-24T14:30', end: '2026-07-24T15:30', zone } },
    overrides: [
      { fieldId: 1, value: 'group' },
      { fieldId: 2, value: null },
    ],
    editsCard: (token) => token !== 'title' && token !== 'field:3',
  });
  // Field 2 must be present with null, because a missing entry would let the site fill in its
  // default. The title and field 3 lose their 'kept' since they may not be edited, and the body is
  // null because the layout gives it no default.
  expect(seeds).toEqual({
    title: null,
    body: null,
    fields: new Map([
      [0, minute],
      [1, 'group'],
      [2, null],
    ]),
  });
});
