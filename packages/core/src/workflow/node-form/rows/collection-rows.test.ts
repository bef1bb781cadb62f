/*
 * Checks that rows of a list field can be read, edited, removed, added and previewed without
 * changing the form in which the list was saved. The sample fields differ only in where the rows
 * are kept. Rows are read from the held value first, and an edit then goes back to the same held
 * value by the row's index, so both steps need the same value and field.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import type { NodeField } from '../node-type';
import {
  collectionCell,
  collectionCellPreview,
  collectionRows,
  newCollectionRow,
  withCollectionCell,
  withoutCollectionEntry,
} from './collection-rows';
import { collectionEdited, listEdited } from './collection-values';

const fields = [
  { key: 'left', n8nKeys: ['leftValue', 'value1'], allowsExpression: true },
  { key: 'operation', default: 'equals' },
];
const bare = nodeField({ key: 'rows', kind: 'collection', fields });
const wrapped = nodeField({ key: 'rows', kind: 'collection', wrapperKey: 'conditions', fields });
const oneDown = nodeField({ key: 'rows', kind: 'collection', rowsKey: 'values', fields });
const byType = nodeField({
  key: 'rows',
  kind: 'collection',
  typeLists: { boolean: { operation: 'is' }, number: { operation: 'smaller' }, string: {} },
  fields,
});

/**
 * The order of `typeLists` decides the order of the rows, not the order of the keys here. The
 * boolean row has index 0, and the number rows have 1 and 2. The number list is an object with a
 * gap, so its second entry has the key "2".
 */
const twoLists = {
  number: { 0: { value1: 1 }, 2: { value1: 2 } },
  boolean: [{ value1: true }],
  combine: 'any',
};

describe('the rows of a list field', () => {
  // The last three columns are the saved value, that value after the edit, and that value after
  // the removal.
  it.each<[string, NodeField, unknown, unknown, unknown]>([
    [
      'a bare list',
      bare,
      [{ left: 'a' }, 'no row', { left: 'b', id: 7 }],
      [{ left: 'a' }, 'no row', { left: 'c', id: 7 }],
      [{ left: 'a' }, 'no row'],
    ],
    [
      'a list beside other keys',
      wrapped,
      { combinator: 'or', conditions: [{ leftValue: 'a' }, { leftValue: 'b', operator: {} }] },
      { combinator: 'or', conditions: [{ leftValue: 'a' }, { leftValue: 'c', operator: {} }] },
      { combinator: 'or', conditions: [{ leftValue: 'a' }] },
    ],
    [
      'a list one level down',
      oneDown,
      { values: [{ left: 'b' }], x: 1 },
      { values: [{ left: 'c' }], x: 1 },
      { values: [], x: 1 },
    ],
    [
      'one list for each type',
      byType,
      twoLists,
      { ...twoLists, number: { 0: { value1: 1 }, 2: { value1: 'c' } } },
      { ...twoLists, number: { 0: { value1: 1 } } },
    ],
  ])('edits the last row of %s', (_, field, held, edited, removed) => {
    // In the bare list this row has index 2, because the text "no row" keeps its place in the
    // count. With lists by type, index 2 minus the one boolean entry gives 1, the second entry of
    // the number list.
    const row = collectionRows(held, field).at(-1)!;
    expect(withCollectionCell(held, field, row, field.fields![0]!, 'c')).toEqual(edited);
    expect(withoutCollectionEntry(held, field, row.at)).toEqual(removed);
    // An index without an entry must leave the value equal, also after the counts of all type
    // lists have been subtracted.
    expect(withoutCollectionEntry(held, field, 99)).toEqual(held);
  });

  it('uses the same defaults as the workflow for missing values of a row', () => {
    const [left, operation] = byType.fields!;
    const read = collectionRows(twoLists, byType).map((row) =>
      [left!, operation!].map((cell) => collectionCell(row, byType, cell)),
    );
    // No row holds an operation, so each takes it from the defaults of its own type list and not
    // "equals" from the field.
    expect(read).toEqual([
      [true, 'is'],
      [1, 'smaller'],
      [2, 'smaller'],
    ]);
  });

  it('a new row has the same form as the others', () => {
    const added = (field: NodeField, held: unknown) =>
      collectionEdited(held, field, { kind: 'add', entry: newCollectionRow(held, field) });
    expect(added(bare, null)).toEqual([{ operation: 'equals' }]);
    // The last row uses "leftValue", so the new row does too, with an empty text because the field
    // has no default.
    expect(added(wrapped, { conditions: [{ leftValue: 'a' }], combinator: 'or' })).toEqual({
      conditions: [{ leftValue: 'a' }, { leftValue: '', operation: 'equals' }],
      combinator: 'or',
    });
    // The row stays empty because the type's defaults fill it when it is read. It goes to the last
    // type, whose list does not exist yet and is created.
    expect(added(byType, twoLists)).toEqual({ ...twoLists, string: [{}] });
  });

  // The search for a free key starts at the number of keys. With keys 0 and 2 it starts at 2,
  // which is taken, so the row gets 3.
  it.each([
    [{ 0: 'a', 1: 'b' }, '2'],
    [{ 0: 'a', 2: 'c' }, '3'],
    [{ x: 'a' }, '1'],
  ])('adds a row to the object %j under %s', (map, key) => {
    expect(listEdited(map, { kind: 'add', entry: 'new' })).toEqual({ ...map, [key]: 'new' });
  });

  it('shows the result of each expression in a row', () => {
    const held = { conditions: [{ leftValue: '={{ 1 + 1 }}', operation: 'equals' }] };
    const preview = { conditions: [{ leftValue: 2, operation: 'equals' }] };
    const [row] = collectionRows(held, wrapped);
    const shown = wrapped.fields!.map((cell) => collectionCellPreview(preview, wrapped, row!, cell));
    // The operation is a fixed value, so it has no result to show.
    expect(shown).toEqual([2, undefined]);
  });
});
