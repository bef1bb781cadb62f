/*
 * Checks how a table's fields and a view's stored layout combine into the fields of a row's
 * dialog. Short texts are parsed into layout entries with the real shape, run against one small
 * table, and the drawn result is turned back into a text of the same style for comparison. Two
 * further tests cover what survives for the layout's editing list and how the drawn fields split
 * around the body with a person's permissions.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape, type CustomTable } from '../table/custom-table';
import { fieldLayoutEntryShape } from './field-layout';
import {
  cardSettingsIn,
  cellsAroundBody,
  fieldLayoutCards,
  fieldWidthsIn,
  rowLayoutOf,
  type RowLayoutEntry,
} from './row-layout';

/**
 * Fields 3 and 1 share a sort order, so the expected order 2, 1, 3 also proves that the lower id
 * wins a tie. Field 2 has a type that people cannot fill in, and field 4 is disabled.
 */
const FIELDS = [
  { id: 3, type: 'string', sort_order: 2 },
  { id: 1, type: 'string', sort_order: 2 },
  { id: 2, type: 'created_at', sort_order: 1 },
  { id: 4, type: 'string', sort_order: 0, is_hidden: true },
];

const tableWith = (settings: Partial<CustomTable> = {}): CustomTable => ({
  ...v.parse(customTableShape, { id: 't', name: '書', fields: FIELDS }),
  ...settings,
});

/** Makes a layout from a text. "title field:1/half -content" has 標題, a field of half width, and a hidden 內容. */
const layoutOf = (text: string, settings: object = {}) =>
  text.split(' ').map((card) => {
    const [entry, width] = card.replace('-', '').split('/');
    // A card without a slash has an undefined width, which the shape replaces with `third`.
    return v.parse(fieldLayoutEntryShape, { ...settings, entry, width, hidden: card.startsWith('-') });
  });

const written = (entry: RowLayoutEntry) =>
  entry.kind === 'field' ? `${entry.field.id}/${entry.width}` : entry.kind;
const drawn = (table: CustomTable, layout: string | null) =>
  rowLayoutOf(table, layout === null ? null : layoutOf(layout))
    .map(written)
    .join(' ');

// In the case with only field 2 visible, nobody can fill in what is shown, so the hidden fields
// return and 標題 moves to the front.
test.each<[string, string | null, string, Partial<CustomTable>?]>([
  ['the default layout of the table if the view has none', null, 'title 2/third 1/third 3/third body'],
  [
    'as many fields above 內容 as the table says',
    null,
    'title 2/third body 1/third 3/third',
    { fields_above_content: 2 },
  ],
  [
    'fields that are missing in the layout at the end',
    'title content field:3/half field:2',
    'title body 3/half 2/third 1/third',
  ],
  ['標題 first and at full width', '-content -field:1 -field:3 field:2 title/third', 'title 2/third'],
  [
    'the hidden fields too if people can fill in none of the others',
    '-title -content -field:1 field:2/half -field:3',
    'title body 1/third 2/half 3/third',
  ],
  [
    'no 標題 if the table hides it',
    'title -content -field:1 -field:2 -field:3',
    'body 1/third 2/third 3/third',
    { title_hidden: true },
  ],
  [
    'no deleted or disabled fields',
    'title content field:4 field:9 field: later field:1',
    'title body 1/third 2/third 3/third',
  ],
])('draws %s', (_case, layout, expected, settings) => {
  expect(drawn(tableWith(settings), layout)).toBe(expected);
});

test('a view keeps the position of a hidden 標題 and the settings of every field', () => {
  const table = tableWith({ content_hidden: true });
  // `later` stands for a setting that only a newer version of the program knows.
  const layout = layoutOf('content field:1/half -title -field:3/full field:4', { required: true, later: 1 });
  // 內容 and the disabled field 4 drop out, while field 2, absent from the layout, is appended
  // without settings.
  const tokens = fieldLayoutCards(table, layout).map(({ entry, later }) => `${entry}:${String(later)}`);
  expect(tokens).toEqual(['field:1:1', 'title:1', 'field:3:1', 'field:2:undefined']);
  // Unlike the cards, the settings still include 內容, because this lookup ignores `content_hidden`.
  expect([...cardSettingsIn(table, layout).keys()]).toEqual(['content', 'field:1', 'title', 'field:3']);
  expect([...fieldWidthsIn(table, layout)]).toEqual([
    [2, 'third'],
    [1, 'half'],
    [3, 'full'],
  ]);
});

test("the fields are placed before and after the body, with the person's permissions", () => {
  const layout = rowLayoutOf(
    tableWith(),
    layoutOf('title field:1 content field:3 -field:2', { required: true }),
  );
  const access = { fieldAccess: { 'field:1': 'edit', 'field:3': 'view' }, optionAccess: { 3: ['a'] } };
  // Flags and field access go by token, but option access goes by the bare field id.
  const { above, below } = cellsAroundBody(layout, access, ['field:1']);
  expect(above).toMatchObject([{ field: { id: 1 }, required: true, flagged: true, readonly: false }]);
  expect(below).toMatchObject([{ field: { id: 3 }, flagged: false, readonly: true, editableOptions: ['a'] }]);
  const withoutBody = cellsAroundBody(
    layout.filter(({ kind }) => kind !== 'body'),
    {},
  );
  // Without a body there is no split point, so both fields count as above.
  expect([withoutBody.above.length, withoutBody.below.length]).toEqual([2, 0]);
});
