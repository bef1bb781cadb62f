/*
 * Checks the helpers that turn a stored field value into what an input shows, and a person's edit
 * back into the value to store. The tests run from typed text through options, people, pictures
 * and linked rows to values filled in by the site. Stored values are loosely shaped, so many cases
 * mix in entries of an unexpected form and pin down whether these are kept or dropped. Where a
 * field may hold one value or several, the same helper is called with `one` and `many`.
 */
import { expect, test } from 'vitest';
import type { CustomTableField } from '../field/custom-table-field';
import { NO_KNOWN_PEOPLE } from './people-values';
import * as options from './option-values';
import * as people from './people-values';
import * as pictures from './picture-values';
import * as relations from './relation-values';
import { systemFieldText } from './system-field-text';
import {
  listAfterAdd,
  listValueOf,
  oneValueOf,
  textChipsOf,
  textInputType,
  typedValue,
} from './typed-values';

const one = { is_multiple: false };
const many = { is_multiple: true };

test.each([
  ['string', '第一行\n第二行', '第一行\n第二行'],
  ['string', ' 1 ', ' 1 '],
  ['string', '', null],
  ['number', '1.50', 1.5],
  ['number', '-3', -3],
  ['number', '', null],
  ['url', 'https://a.example/', 'https://a.example/'],
  ['url', ' a.example:80/b?c=d:e ', 'https://a.example:80/b?c=d:e'],
  ['url', 'http://a', 'http://a'],
  ['url', 'lin@a.example', 'lin@a.example'],
  ['url', '\u3000', null],
  ['email', ' lin@a.example\n', 'lin@a.example'],
])('a %s input with the text "%s" has the value %j', (type, typed, value) => {
  expect(typedValue({ type }, typed)).toEqual(value);
  // Showing the stored value and reading it back must not change it: '1.50' is stored as 1.5,
  // which has to come back as 1.5. An empty input gives null, and null gives an empty input again.
  expect(typedValue({ type }, oneValueOf(value))).toEqual(value);
});

test('the input depends on the type, and is empty for a value that cannot have been typed', () => {
  // 'constructor' is no field type, but plain objects inherit a property of that name, so a
  // careless lookup would find it. It has to fall back to 'text'.
  const types = ['string', 'number', 'url', 'email', 'phone', 'constructor'];
  expect(types.map((type) => textInputType({ type }))).toEqual([
    'text',
    'number',
    'url',
    'email',
    'tel',
    'text',
  ]);
  expect([{ title: 'a' }, null, true, ['a', 'b'], []].map(oneValueOf)).toEqual(['', '', '', 'a', '']);
});

test('a field with several values accepts trimmed text of its type, and keeps entries that it does not know', () => {
  const kept = { name: '新的形式' };
  expect(listAfterAdd({ type: 'string' }, [kept, 'a'], '　b ')).toEqual([kept, 'a', 'b']);
  // Duplicates are allowed, so a second 5 is added. In the next two lines, null means that nothing
  // could be added, which differs from an empty list.
  expect(listAfterAdd({ type: 'number' }, [5], '5')).toEqual([5, 5]);
  expect(listAfterAdd({ type: 'number' }, [], '五')).toBe(null);
  // `trim` alone leaves a zero-width space in place, so blank text needs a wider check.
  expect(listAfterAdd({ type: 'string' }, [], ' \u200b ')).toBe(null);
  expect([null, '', 'a', ['a', null]].map(listValueOf)).toEqual([[], [], ['a'], ['a']]);
  expect(textChipsOf([5, kept]).map(({ label }) => label)).toEqual(['5', '新的形式']);
  // The ids cannot come from the position alone: the second 甲 moves from index 1 to 0 and must
  // still equal its earlier chip.
  const [first, second, last] = textChipsOf(['甲', '甲', '乙']);
  // The remaining entry keeps its id after the first one was removed.
  expect(textChipsOf(['甲', '乙'])).toEqual([second, last]);
  expect(first!.id).not.toBe(second!.id);
});

test('an option that the person may not change is locked, and locks a field with a single value while it is chosen', () => {
  const field = {
    options: [
      { id: 'a', name: '甲' },
      { id: 'b', name: '乙' },
    ],
    option_colors: { a: 'blue' },
  };
  const locked = (editable: string[] | null) =>
    options.withOptionLocks(options.selectOptionsOf(field), editable).map(({ disabled = false }) => disabled);
  // Null puts no limit on the options, while a list names the only ones that may be changed.
  expect(locked(null)).toEqual([false, false]);
  expect(locked(['b'])).toEqual([true, false]);
  expect(options.multiSelectPillsOf(field, true).every(({ disabled }) => disabled)).toBe(true);

  expect(options.isSelectLocked(false, 'a', ['b'])).toBe(true);
  expect(options.isSelectLocked(false, 'b', ['b'])).toBe(false);
  // With nothing chosen there is no locked option to protect, so even an empty list leaves the
  // field open.
  expect(options.isSelectLocked(false, null, [])).toBe(false);
  expect(options.isSelectLocked(true, 'b', null)).toBe(true);
  // An id that matches no option is kept, but an entry that is not text is dropped.
  expect(options.multiSelectValueOf(['gone', 7, 'a'])).toEqual(['gone', 'a']);
});

test('people are returned as ids and keep their names', () => {
  const lin = { id: 'p1', name: '林雨晴', avatarUrl: 'https://a.example/lin.png' };
  const chen = { id: 'p2', name: null, avatarUrl: null };
  const picked = people.pickedUsers(many, [lin, 5]);
  // The stored value holds only ids, so the names are collected here and passed to `pickedUsers`
  // below.
  const known = people.knownAfterPick(NO_KNOWN_PEOPLE, picked, chen);
  const value = people.valueAfterPick(many, picked, chen);
  expect(value).toEqual(['p1', 'p2']);
  expect(people.pickedUsers(many, value, known)).toEqual([lin, chen]);
  expect(people.userChips([chen])[0]?.label).toBe('（未知）');

  expect(people.valueAfterPick(one, [lin], chen)).toBe('p2');
  expect(people.valueAfterRemove(many, [lin, chen], 'p1')).toEqual(['p2']);
  // Removing the last person gives null, not an empty list.
  expect(people.valueAfterRemove(many, [lin], 'p1')).toBe(null);
});

test('pictures keep the other data that the site stores with them', () => {
  const [a, b] = [{ url: 'https://a.example/a.png', crop: 1 }, 'https://a.example/%E8%B2%93.png'];
  const c = { url: 'https://a.example/c.png', name: 'c' };
  // The unreadable entry in the middle shows that positions count only readable pictures: b is at
  // 1, not 2. Any edit also drops that entry.
  const value = [a, { url: 5 }, b];
  expect(pictures.pickedPictures(many, value).map(pictures.pictureOriginalFile)).toEqual([
    { address: a.url, name: 'a.png' },
    { address: b, name: '貓.png' },
  ]);
  expect(pictures.valueAfterAdd(many, value, [c])).toEqual([a, b, c]);
  // The target is a gap counted before the picture is taken out. Moving 0 to gap 2 puts a behind
  // b, while gap 1 is where a already ends, so null reports no change.
  expect(pictures.valueAfterMove(many, value, 0, 2)).toEqual([b, a]);
  expect(pictures.valueAfterMove(many, value, 0, 1)).toBe(null);
  expect(pictures.valueAfterRemove(many, value, 1)).toEqual([a]);

  expect(pictures.valueAfterAdd(one, a, [c])).toEqual(c);
  // Closing the picker without a choice keeps the current picture.
  expect(pictures.valueAfterAdd(one, a, [])).toEqual(a);
  expect(pictures.valueAfterRemove(one, a, 0)).toBe(null);
});

// A field for one picture can still ask for one when it is full, because the new one replaces the
// old. With several, the room is 20 - 19 = 1, and 20 - 23 is raised to 0.
test.each([
  [one, 1, { most: 1, room: 1 }],
  [many, 19, { most: 1, room: 1, held: { count: 19, most: 20 } }],
  [many, 23, { most: 0, room: 0, held: { count: 23, most: 20 } }],
])('the options of the asset picker for a field %j with %i pictures', (field, held, asked) => {
  expect(pictures.picturePickRequest(field, held)).toMatchObject(asked);
});

test('linked rows can be changed without losing the rows that the person may not see', () => {
  const [a, b] = [
    { id: '1', title: '甲' },
    { id: '2', title: '乙' },
  ];
  const value = { rows: [a, b], unseen: 2 };
  // A bare id takes its title from the map. An entry without an id is dropped and does not count
  // as unseen.
  expect(relations.relationValueOf(['1', b, {}], new Map([['1', '甲']]))).toEqual({
    rows: [a, b],
    unseen: 0,
  });
  expect(relations.relationValueOf(value)).toEqual(value);
  // Picking a row that is already linked moves it to the end and adds no duplicate.
  expect(relations.relationAfterPick(many, value, a)).toEqual({ rows: [b, a], unseen: 2 });
  expect(relations.relationAfterPick(one, { rows: [a], unseen: 0 }, b).rows).toEqual([b]);
  expect(relations.relationAfterMove(value, ['2', '1'])).toEqual({ rows: [b, a], unseen: 2 });
  expect(relations.relationAfterRemove(value, '1')).toEqual({ rows: [b], unseen: 2 });
  // A pick replaces the row in a field for one, so unseen rows lock it. A field for many can add
  // beside them.
  expect(relations.relationIsLocked(one, value)).toBe(true);
  expect(relations.relationIsLocked(many, value)).toBe(false);
});

test('a value that the site fills in is shown as text', () => {
  const words = (type: CustomTableField['type'], value: unknown) => systemFieldText({ type }, value);
  // Months count from 0, so 8 is September. The date is built in local time, so the expected text
  // does not depend on the machine's time zone. The 59 seconds are cut off, not rounded up.
  expect(words('created_at', new Date(2026, 8, 3, 0, 0, 59).toISOString())).toBe('2026-09-03 00:00');
  // A calendar shows its rows in a time zone of its own.
  const inTaipei = systemFieldText({ type: 'created_at' }, '2026-09-03T04:00:00Z', 'Asia/Taipei');
  expect(inTaipei).toBe('2026-09-03 12:00');
  expect(words('created_by', { id: 'p1', name: '林雨晴', avatarUrl: null })).toBe('林雨晴');
  expect(words('created_by', null)).toBe('');
  // Text that is not a date is shown unchanged.
  expect(words('updated_at', '很久以前')).toBe('很久以前');
});
