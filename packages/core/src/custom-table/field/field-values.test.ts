/*
 * Pins down how values of uncertain shape are read. One half decides whether a field, a title or a
 * body counts as filled, up to the list of required cards that are still empty. The other half
 * turns formula results and values of unknown shape into something to show. Malformed input must
 * give a plain answer in both, never an exception.
 */
import { expect, test } from 'vitest';
import type { DatetimeMode } from '../../datetime/datetime-field';
import type { RowLayoutEntry } from '../field-layout/row-layout';
import type { CustomTableField } from './custom-table-field';
import { bodyIsFilled, emptyRequiredCards, fieldIsFilled } from './filled-value';
import { formulaValueDrawing, spanOf } from './formula-value';
import { unknownValueText } from './unknown-value-text';

/**
 * `String.prototype.trim` removes the space but neither of the other two characters, so a check
 * built on it would take this text for content.
 */
const BLANK = ' \u3164\u0085';
const fieldOf = (type: string, datetime_mode: DatetimeMode = 'datetime') => ({ type, datetime_mode });

// Each row has a type, values that count as filled, and values that do not. A blank text is empty
// for `string` but a single space is filled for `select`, whose rule does not look for blanks. For
// `number`, the blank must be refused before the conversion, because `Number('')` is 0 and would
// count as filled. The type `newer` is not in the table and is judged by the rule for words.
test.each<[string, unknown[], unknown[]]>([
  ['string', ['a', 0, ['', 'a']], ['', BLANK, null, [], [BLANK], {}, true, NaN]],
  ['number', [0, '12', '　12 ', ['a', 1]], ['a', BLANK, NaN, Infinity, null, true]],
  ['checkbox', [true], [false, 'true', 1, null]],
  ['select', [' ', ['a']], ['', 1, []]],
  ['user', ['lin', { id: 'lin' }], [{ id: '' }, { id: 1 }, { name: 'lin' }, null]],
  ['picture', ['/a.png', [{ url: '' }]], [{ name: 'a' }, '', []]],
  [
    'relation',
    [{ rows: [], unseen: 2 }, { rows: [{}] }, 'r', { id: 'r' }, [{ id: 'r' }]],
    [{ rows: [], unseen: 0 }, [], [{}], null],
  ],
  ['newer', ['a', 1], [{ a: 1 }, '']],
])('finds out whether a value of the type %s is filled in', (type, filled, empty) => {
  // A soft expectation lets the loop go on, so one run reports each value that fails.
  // `JSON.stringify` labels NaN and Infinity as `null`.
  for (const value of filled)
    expect.soft(fieldIsFilled(fieldOf(type), value), JSON.stringify(value)).toBe(true);
  for (const value of empty)
    expect.soft(fieldIsFilled(fieldOf(type), value), JSON.stringify(value)).toBe(false);
});

test('a range of time counts as filled once it has both ends', () => {
  const range = fieldOf('datetime', 'range');
  const [start, end] = ['2026-07-24T00:00:00Z', '2026-07-25T00:00:00Z'];
  expect(fieldIsFilled(range, { start, end })).toBe(true);
  // A lone text, which would do for a single point in time, is not enough in the `range` mode.
  expect([{ start, end: null }, { end }, start].some((value) => fieldIsFilled(range, value))).toBe(false);
});

test('a body counts as filled if it has text or a block with content', () => {
  const body = (...content: unknown[]) => ({ type: 'doc', content: [{ type: 'paragraph', content }] });
  expect(bodyIsFilled(body({ type: 'text', text: '早' }))).toBe(true);
  expect(bodyIsFilled(body({ type: 'bookmark' }))).toBe(true);
  expect([body(), body({ type: 'text', text: BLANK }), null, 'text'].some(bodyIsFilled)).toBe(false);
});

test('finds the required fields that are empty, in their order', () => {
  const required = { settings: { required: true } } as const;
  const field = { ...fieldOf('string'), id: 7 } as CustomTableField;
  const layout: RowLayoutEntry[] = [
    { kind: 'title', ...required },
    { kind: 'field', field, width: 'third', ...required },
    { kind: 'field', field: { ...field, id: 8 }, width: 'third' },
    { kind: 'body', ...required },
  ];
  // Field 8 is empty too, but has no `required` setting and is left out.
  expect(emptyRequiredCards(layout, {}, BLANK, false)).toEqual(['title', 'field:7', 'content']);
  expect(emptyRequiredCards(layout, { 7: 'a' }, '早', true)).toEqual([]);
});

test.each<[unknown, string]>([
  [null, ''],
  [true, 'true'],
  [['a', '', ['b', 3]], 'a、b、3'],
  [{ id: 'x', name: 'n', title: 't' }, 't'],
  [
    {
      rows: [
        { id: 1, title: 'a' },
        { id: 2, title: 'b' },
      ],
      unseen: 3,
    },
    'a、b',
  ],
  [{ id: 'x' }, ''],
])('the text of the unknown value %j is "%s"', (value, text) => expect(unknownValueText(value)).toBe(text));

// A reader that calls itself for each level without a limit would overflow the stack here. The
// text at the bottom is given up, so the result is empty.
test('a value that is nested very deeply causes no error', () => {
  let value: unknown = 'deep';
  for (let depth = 0; depth < 100_000; depth++) value = [value];
  expect(unknownValueText(value)).toBe('');
});

// A value that does not fit its type falls back to the general text. In the second row the span
// `5` is broken, so all spans are dropped and the plain text stays. The list with a `5` is refused
// as a list and becomes "a、5".
test.each<[unknown, object]>([
  [null, { kind: 'empty' }],
  [
    { type: 'text', words: 'a', spans: [{ text: 'a' }, 5] },
    { kind: 'text', text: 'a', spans: null },
  ],
  [
    { type: 'text', title: 'a' },
    { kind: 'words', text: 'a' },
  ],
  [
    { type: 'boolean', value: false, words: '否' },
    { kind: 'checkbox', checked: false, words: '否' },
  ],
  [
    { type: 'row', words: 'a' },
    { kind: 'words', text: 'a' },
  ],
  [
    { type: 'list', words: ['a', 'b'] },
    { kind: 'list', items: ['a', 'b'] },
  ],
  [
    { type: 'list', words: ['a', 5] },
    { kind: 'words', text: 'a、5' },
  ],
  [
    { type: 'constructor', words: 'a' },
    { kind: 'words', text: 'a' },
  ],
  ['plain', { kind: 'words', text: 'plain' }],
])('shows the result %j', (value, drawing) => expect(formulaValueDrawing(value)).toEqual(drawing));

test('formatting is only applied if its value is exactly true', () => {
  expect(spanOf({ text: 'a', bold: 'true', italic: true, link: 5 })).toMatchObject({
    bold: false,
    italic: true,
    link: null,
  });
});
