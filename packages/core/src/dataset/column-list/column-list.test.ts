/*
 * Tests the column list of the view settings: what it draws, what a drop does to it, and which
 * changes a save sends. The tests share one opened state, which they can reuse because each
 * operation returns a new state instead of changing the old one.
 */
import { expect, test } from 'vitest';
import { DIVIDER_KEY } from '../../custom-table/field-layout/divider-key';
import {
  columnListAfterMove,
  columnListItems,
  columnListPiece,
  columnListWithHidden,
  openedColumnList,
  type ColumnListField,
  type ColumnListFields,
  type ColumnListState,
} from './column-list';

const field = (id: number, more: Partial<ColumnListField> = {}) => ({ id, name: `欄 ${id}`, ...more });
const fieldsOf = (drafts: ColumnListField[], titleHidden = false): ColumnListFields => ({
  drafts,
  // The key on the screen and the token in the request differ for an unsaved field, so a test
  // fails if one is used for the other.
  keyOf: ({ id, name }) => (id === undefined ? `field-${name}` : `field:${id}`),
  sentTokenOf: ({ id, name }) => (id === undefined ? `new-field:${name}` : `field:${id}`),
  titleHidden,
  builtinNames: { title: '標題' },
});

const table = { fields: [1, 2, 3, 4].map((id) => field(id)) } as never;
/**
 * Field 3 is missing from this order on purpose of the completion rule: the opened order becomes
 * field 1, title, field 2, field 3, field 4.
 */
const view = { column_order: ['field:1', 'title', 'field:2'], hidden_columns: ['field:4'] };
const opened = openedColumnList(view, table);
/** Field 3 is disabled, and 新 was just added. */
const fields = fieldsOf([field(1), field(2), field(3, { is_hidden: true }), field(4), { name: '新' }]);

const drawn = (state: ColumnListState, over = fields) => columnListItems(state, over).map(({ key }) => key);
/**
 * `columnListAfterMove` counts positions on the screen, divider included, so the keys are first
 * looked up in the drawn list.
 */
const moved = (from: string, to: string, state = opened) => {
  const keys = drawn(state);
  return columnListAfterMove(state, fields, table, keys.indexOf(from), keys.indexOf(to));
};

test('lists the shown columns, those that are not saved yet, and the hidden ones', () => {
  expect(drawn(opened)).toEqual(['field:1', 'title', 'field:2', 'field-新', DIVIDER_KEY, 'field:4']);
  // Field 4 is hidden in the view but has no draft here, so it gets no card below the divider
  // either.
  expect(drawn(opened, fieldsOf([field(1)], true))).toEqual(['field:1', DIVIDER_KEY]);
  expect(openedColumnList(null, table).order).toEqual(['title', 'field:1', 'field:2', 'field:3', 'field:4']);
});

test('a drop changes the order of the saved columns, or hides a column without moving it', () => {
  expect(moved('field:2', 'field:1')!.order).toEqual(['field:2', 'field:1', 'title', 'field:3', 'field:4']);
  // Field 1 lands just above the divider, after the unsaved column. That one has no place in the
  // saved order, so field 2 becomes the anchor.
  expect(moved('field:1', DIVIDER_KEY)!.order).toEqual(['title', 'field:2', 'field:1', 'field:3', 'field:4']);

  const hidden = moved('field:1', 'field:4')!;
  // Hidden cards follow the kept order, so field 1 comes right after the divider at 3 and before
  // field 4.
  expect([hidden.order, drawn(hidden).indexOf('field:1')]).toEqual([opened.order, 4]);
  expect(drawn(moved('field:1', 'title', hidden)!)).toEqual(drawn(opened));

  for (const [from, to] of [
    ['field-新', 'title'],
    [DIVIDER_KEY, 'title'],
    ['title', 'title'],
    ['title', 'field:2'],
  ] as const) {
    expect(moved(from, to)).toBeNull();
  }
});

test('a save sends only the changes of this list, and no field that the same save deletes', () => {
  const hiddenAndBack = columnListWithHidden(columnListWithHidden(opened, 'title', true), 'title', false);
  expect(columnListPiece(opened, hiddenAndBack, fields)).toEqual({});
  expect(columnListPiece(opened, columnListWithHidden(opened, 'field-新', true), fields)).toEqual({
    hidden_columns: ['field:4', 'new-field:新'],
  });
  const without1 = fieldsOf([field(2), field(3, { is_hidden: true }), field(4)]);
  // Field 1 has no draft any more and is dropped from the order. Field 3 stays, because a disabled
  // field still has its draft.
  expect(columnListPiece(opened, moved('field:2', 'field:1')!, without1)).toEqual({
    column_order: ['field:2', 'title', 'field:3', 'field:4'],
  });
});
