/*
 * Checks the path of a filter value from storage to a request, and to a default filter and back,
 * and which values are refused on the way. `lineOf` finds the line for a field type in a table
 * with one field per type, and the values are read against that line. Other cases cover the last
 * day of a time range, the length of a text and the people behind ids.
 */
import * as v from 'valibot';
import { closingMoment, openingMoment } from './moment-bounds';
import { expect, test } from 'vitest';
import { customTableShape, type CustomTable } from '../table/custom-table';
import { filterLinesOf, type FilterLine } from './filter-line';
import { activeCount, asDefaultFilter, fromWire, readLineFilter, toWire } from './row-filter';

const LIN = { id: 'lin', name: '林雨晴', avatarUrl: null };
const CHEN = { id: 'chen', name: '陳柏宇', avatarUrl: null };

/**
 * Ids count from 1, so `checkbox` is field 3. The last three types must give no line;
 * `constructor` is also a property that plain objects inherit, so a lookup by type that ignores
 * this would find something.
 */
const FIELDS = [
  'string',
  'number',
  'checkbox',
  'select',
  'user',
  'datetime',
  'relation',
  'picture',
  'row_id',
  'formula',
  'constructor',
].map((type, id) => ({
  id: id + 1,
  name: type,
  type,
  options: type === 'select' ? [{ id: 'new', name: '新' }] : null,
}));

const tableWith = (settings: Partial<CustomTable> = {}): CustomTable => ({
  ...v.parse(customTableShape, { id: 't', name: '書', fields: FIELDS }),
  ...settings,
});

const lineOf = (type: string): FilterLine =>
  filterLinesOf(tableWith()).find(({ fieldType }) => fieldType === type)!;

/**
 * A date and time without an offset is read in the device's time zone, as are filter bounds
 * without a zone, so the cases do not depend on where the tests run.
 */
const endOf = (day: string) => new Date(`${day}T23:59:59.999`).toISOString();
const startOf = (day: string, time = '00:00') => new Date(`${day}T${time}`).toISOString();

test('offers 標題 and each field that the person may see and that can be filtered', () => {
  const linesOf = (table: CustomTable, words?: Record<string, string>) =>
    filterLinesOf(table, words).map(({ name }) => name);
  expect(linesOf(tableWith()).join(' ')).toBe(
    '標題 string number checkbox select user datetime relation picture',
  );
  expect(linesOf(tableWith({ title_label: ' 書名 ' }), { 'field:3': 'view' })).toEqual(['書名', 'checkbox']);
  expect(linesOf(tableWith({ title_hidden: true }), { title: 'edit' })).toEqual([]);
});

// Each case: type, stored value, value in the request, and the default filter if it reads back differently.
test.each<[string, object, object | null, object?]>([
  ['title', { contains: ' 茶 \u200b' }, { contains: '茶' }, { contains: '茶' }],
  ['string', { contains: ' \u3164 ' }, null],
  ['number', { min: 3, max: Number.NaN }, { min: '3' }, { min: 3, max: null }],
  ['number', { min: null }, null],
  ['checkbox', { is: 'off' }, { is: 'off' }],
  ['select', { ids: ['gone', 'new'] }, { any: ['new'] }, { ids: ['new'] }],
  ['user', { people: [{ ...LIN, email: 'x' }, { id: '' }] }, { any: ['lin'] }, { people: [LIN] }],
  ['relation', { rows: [{ id: 'r', title: '' }] }, { any: ['r'] }],
  ['picture', { presence: 'empty' }, { presence: 'empty' }],
  ['string', { presence: 'notEmpty' }, { presence: 'notEmpty' }],
  // A day without a time includes the whole day.
  [
    'datetime',
    { from: startOf('2026-10-01'), to: startOf('2026-10-07') },
    { from: startOf('2026-10-01'), to: endOf('2026-10-07') },
  ],
  ['datetime', { to: startOf('2026-10-07', '15:30') }, { to: startOf('2026-10-07', '15:30') }],
])('the filter of a %s field can be %j', (type, kept, wire, readBack = kept) => {
  const line = lineOf(type);
  // The stored `kind` has no effect: the line decides it, or a `presence` key does. A blank text
  // still reads as a value here and only drops out later as inactive.
  const value = readLineFilter({ kind: 'any', fieldType: type, ...kept }, line)!;
  expect(toWire({ [line.key]: value })).toEqual(wire && { filters: { [line.key]: wire } });
  expect(activeCount({ [line.key]: value })).toBe(wire ? 1 : 0);
  const again = fromWire(asDefaultFilter(value), line, null);
  expect(again).toEqual(wire ? expect.objectContaining({ fieldType: type, ...readBack }) : null);
});

// A missing option is dropped from a list, but a list with nothing left is refused. A check box
// takes no presence, an object with a `length` is no list, and a row needs a title, even an empty
// one.
test.each<[string, unknown]>([
  ['string', ['x']],
  ['string', { presence: 'sometimes' }],
  ['checkbox', { presence: 'empty' }],
  ['checkbox', { is: true }],
  ['select', { ids: ['gone'] }],
  ['user', { people: { length: 1 } }],
  ['relation', { rows: [{ id: 'r' }] }],
])('the filter of a %s field cannot be %j', (type, raw) => {
  expect(readLineFilter(raw, lineOf(type))).toBeNull();
});

test('the last day of a filter is a day of the zone in which it was picked', () => {
  // New York is four hours behind UTC in October, so this is midnight there. The end is one
  // millisecond before the next midnight.
  const dayInNewYork = '2026-10-08T04:00:00.000Z';
  const itsEnd = '2026-10-09T03:59:59.999Z';
  expect(closingMoment(dayInNewYork, 'America/New_York')).toBe(itsEnd);
  expect(openingMoment(itsEnd, 'America/New_York')).toBe(dayInNewYork);
  expect(closingMoment('2026-10-08T04:30:00.000Z', 'America/New_York')).toBe('2026-10-08T04:30:00.000Z');
  // On Kiritimati, 14 hours ahead of UTC, this moment is 17:59 and not the end of a day, so it
  // stays unchanged.
  expect(openingMoment(itsEnd, 'Pacific/Kiritimati')).toBe(itsEnd);
});

test('accepts a text as long as the site does, and counts an emoji as one character', () => {
  const isAccepted = (contains: string) => readLineFilter({ contains }, lineOf('string')) !== null;
  // An emoji has a length of 2 in JavaScript, so the first text measures 2000 and still passes.
  // The spaces around the second are not counted.
  expect(['😀'.repeat(1000), ` ${'x'.repeat(1000)} `, 'x'.repeat(1001)].map(isAccepted)).toEqual([
    true,
    true,
    false,
  ]);
});

test('a filter by person has their names, and "current_user" means the signed-in person', () => {
  const peopleOf = (wire: object, person: typeof LIN | null) =>
    fromWire(wire, lineOf('user'), person) as { people: unknown } | null;
  const wire = { any: ['current_user', 'chen', 'chen', 'nobody'], people: [CHEN] };
  // `chen` appears once despite two ids, and `nobody` is left out because no name came with it.
  expect(peopleOf(wire, LIN)?.people).toEqual([LIN, CHEN]);
  expect(peopleOf(wire, null)?.people).toEqual([CHEN]);
  expect(peopleOf({ any: ['current_user'] }, null)).toBeNull();

  expect(fromWire({ any: ['r', 7] }, lineOf('relation'), null)).toMatchObject({
    rows: [{ id: 'r', title: '' }],
  });
  expect(fromWire({ min: ' ', max: 'many' }, lineOf('number'), null)).toBeNull();
});
