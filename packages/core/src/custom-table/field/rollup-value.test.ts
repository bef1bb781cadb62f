/*
 * Follows a rollup from its settings to what is shown. The first test resolves which field of the
 * linked table is read, the second turns a calculated value and that target into a drawing.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape, type CustomTable } from '../table/custom-table';
import { tableCatalogOf } from '../table/table-catalog';
import { rollupTarget } from './rollup-target';
import { rollupValueDrawing } from './rollup-value';

const tableOf = (id: string, ...fields: object[]): CustomTable =>
  v.parse(customTableShape, {
    id,
    name: id,
    fields: fields.map((field) => ({ custom_table_id: id, ...field })),
  });

/**
 * The rollups below can share this id, because the lookup reads only the id of the relation.
 */
const rollup = { id: 2, type: 'rollup', rollup_relation_field_id: 1 };
const orders = tableOf(
  'orders',
  { id: 1, type: 'relation', relation_table_id: 'books' },
  { ...rollup, rollup_read_field: 'field:3' },
  { ...rollup, rollup_read_field: 'title' },
  { ...rollup, rollup_read_field: 'field:1' },
  { ...rollup, rollup_read_field: 'field:3', rollup_relation_field_id: 9 },
);
const books = tableOf('books', { id: 3, type: 'number' });
const [price] = books.fields;

test('finds the field that a 彙總 reads once all tables between them are loaded', () => {
  const targets = (tables: CustomTable[]) => {
    const catalog = tableCatalogOf({ loaded: true, tables, projects: [] });
    return orders.fields.slice(1).map((field) => rollupTarget(field, catalog));
  };
  // The last two find nothing: `books` has no field 1, and `orders` has no relation 9.
  expect(targets([orders, books])).toEqual([price, 'title', null, null]);
  // Even `title` needs the linked table to be loaded.
  expect(targets([orders])).toEqual([null, null, null, null]);
});

// With `price` as the target, `sum` is written from its figure, 1200 as "1,200", and `words` is
// ignored. Without a target, or with a calculation that is not known, `words` is shown.
test.each<[object | null, 'title' | 'price' | null, object]>([
  [null, 'price', { kind: 'nothing' }],
  [{ calculation: 'sum', figure: 1200, words: 'w' }, null, { kind: 'text', text: 'w' }],
  [{ calculation: 'sum', figure: 1200, words: 'w' }, 'price', { kind: 'text', text: '1,200' }],
  [{ calculation: 'show_values', values: [1, 2] }, 'price', { kind: 'items', field: price, values: [1, 2] }],
  [{ calculation: 'show_unique', values: [] }, 'price', { kind: 'nothing' }],
  [{ calculation: 'show_values', values: ['a'], words: 'a' }, 'title', { kind: 'text', text: 'a' }],
  [{ calculation: 'newer', values: [1], words: 'w' }, 'price', { kind: 'text', text: 'w' }],
])('shows %j, calculated from %s', (value, target, drawing) => {
  expect(rollupValueDrawing(value, target === 'price' ? price! : target)).toEqual(drawing);
});
