/*
 * Checks how the filters kept for each view combine with that view's default filters, what is
 * stored after a change, and when a changed view needs its rows read again. Views and tables are
 * parsed with the real schemas and turned into a basis, while plain objects stand in for local
 * storage. No test depends on another having run first.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { tableViewShapes, type DatasetView } from '../../table-view/table-view';
import { customTableShape, type CustomTable } from '../table/custom-table';
import { canClear } from './clear-row-filter';
import { viewFiltersWire } from './drawn-view-filters';
import type { RowFilter } from './field-filter';
import { keptRowFiltersWith, writeBackOf, type KeptRowFilters } from './kept-row-filters';
import { viewRowFilterBasis, type RowFilterBasis } from './row-filter-basis';
import { defaultFiltersChanged, rowFilterMarkOf } from './row-filter-mark';
import { rowFilterOf } from './shown-row-filter';

const LIN = { id: 'lin', name: '林雨晴' };

const tableOf = (type = 'string'): CustomTable =>
  v.parse(customTableShape, {
    id: 't',
    name: '書',
    fields: [
      { id: 1, type },
      { id: 2, type: 'user' },
      { id: 3, type: 'checkbox' },
    ],
  });

/**
 * A key of `defaults` is a field id that becomes a layout entry, so `{ 1: … }` gives `field:1`.
 * `type` changes field 1 alone, which lets a test leave a stored text filter on a field of the
 * wrong type.
 */
const basisOf = (defaults: Record<number, object> = {}, { id = 'v', type = 'string' } = {}) => {
  const pickedView: DatasetView = v.parse(tableViewShapes.dataset, {
    id,
    name: '出貨',
    custom_table_id: 't',
    field_layout: Object.entries(defaults).map(([field, settings]) => ({
      entry: `field:${field}`,
      ...settings,
    })),
  });
  return viewRowFilterBasis({ pickedView, pickedTable: tableOf(type), currentUser: LIN });
};

const text = (contains: string) => ({ kind: 'text', fieldType: 'string', contains }) as const;
/**
 * The keys stand in the order in which `valueOf` builds a value, because `writeBackOf` compares
 * JSON texts and another order would count as a change.
 */
const ticked = { kind: 'checkbox', fieldType: 'checkbox', is: 'on' } as const;

const ONLY_MINE = { default_filter: { any: ['current_user'] }, keeps_default_filter: true };

test('starts with the default filters of the view until the person sets a filter', () => {
  const basis = basisOf({ 1: { default_filter: { contains: '茶' } } });
  expect(rowFilterOf({}, basis)).toMatchObject({
    isSet: false,
    count: 1,
    wire: { filters: { 1: { contains: '茶' } } },
  });
  // An empty entry still counts as set, because only the presence of the key is checked. The
  // default 茶 therefore stays off and nothing is sent.
  expect(rowFilterOf({ v: {} }, basis)).toMatchObject({ isSet: true, count: 0, wire: null });
  // The filter is not read before the table is loaded.
  expect(rowFilterOf({ v: { 1: text('x') } }, { ...basis, table: null })).toMatchObject({ isSet: false });

  // An emptied filter is only stored if the view has default filters.
  const { start } = rowFilterOf({}, basis);
  // Without the stored `{}`, the next read would find no entry and bring the default back.
  expect(keptRowFiltersWith({}, {}, 'v', {}, start)).toEqual({ v: {} });
  expect(keptRowFiltersWith({ v: { 1: text('x') } }, {}, 'v', {}, {})).toEqual({});
});

test('a line that returns to its default when it is cleared keeps the default until the person chooses something else', () => {
  const basis = basisOf({ 2: ONLY_MINE });
  const { filter, switched, wire } = rowFilterOf({ v: {} }, basis);
  expect(wire).toEqual({ filters: { 2: { any: ['lin'] } } });
  expect(canClear(filter, switched, 'rows')).toBe(false);
  expect(canClear(filter, switched, 'trash')).toBe(true);

  const own: RowFilter = { 2: { kind: 'presence', fieldType: 'user', presence: 'empty' } };
  const shown = rowFilterOf({ v: own }, basis);
  expect(shown.filter).toEqual(own);
  expect(canClear(shown.filter, shown.switched, 'rows')).toBe(true);
});

test('drops filters that the table no longer supports, also from local storage', () => {
  // Field 1 is now a number, so its text filter is dropped, and field 9 does not exist. `other`
  // belongs to another view and is carried over unread.
  const kept = { v: { 1: text('x'), 3: ticked, 9: ticked }, other: { 1: text('y') } };
  const basis = basisOf({}, { type: 'number' });
  expect(rowFilterOf(kept, basis).own).toEqual({ 3: ticked });
  expect(writeBackOf(kept, basis, () => kept)).toEqual({ v: { 3: ticked }, other: kept.other });
  expect(writeBackOf({ v: { 3: ticked } }, basis)).toBeNull();
  expect(writeBackOf({}, basis)).toBeNull();
});

test('changing the filter of one view does not undo changes that another window made to other views', () => {
  // `removed` is gone from storage and `changed` differs there, so both follow storage, as does
  // `added`. `unwritten` is missing from both `seen` and storage, which counts as no change
  // elsewhere, so this window's value stays.
  const seen = { v: { 1: text('v') }, removed: { 1: text('old') }, changed: { 1: text('old') } };
  const elsewhere = { v: seen.v, changed: { 1: text('new') }, added: { 1: text('new') } };
  // Local storage refused this filter, so only this window has it.
  const held = { ...seen, unwritten: { 1: text('mine') } };
  expect(keptRowFiltersWith(held, elsewhere, 'v', { 3: ticked }, {}, seen)).toEqual({
    v: { 3: ticked },
    changed: elsewhere.changed,
    added: elsewhere.added,
    unwritten: held.unwritten,
  });
});

test('new default filters of the shown view require a new read, unless the person has set a filter', () => {
  const startingWith = (contains: string) => basisOf({ 1: { default_filter: { contains } } });
  const moved = (before: RowFilterBasis, after: RowFilterBasis, kept: KeptRowFilters = {}) =>
    defaultFiltersChanged(rowFilterMarkOf(kept, before), rowFilterMarkOf(kept, after));
  const tea = startingWith('茶');
  expect(moved(tea, startingWith('米'))).toBe(true);
  expect(moved(tea, startingWith('茶'))).toBe(false);
  expect(moved(tea, basisOf({}, { id: 'another' }))).toBe(false);

  // Once the person has set a filter, only the lines that return to their default when they are cleared follow the
  // view.
  const kept = { v: { 3: ticked } };
  expect(moved(tea, startingWith('米'), kept)).toBe(false);
  expect(moved(tea, basisOf({ 2: ONLY_MINE }), kept)).toBe(true);
});

test('several views send a filter each, and a view without a filter is left out', () => {
  const bases = [basisOf({ 2: ONLY_MINE }), basisOf({}, { id: 'w' }), basisOf({}, { id: 'x' })];
  expect(viewFiltersWire({ w: { 3: ticked } }, bases)).toEqual({
    view_filters: { v: { 2: { any: ['lin'] } }, w: { 3: { is: 'on' } } },
  });
  expect(viewFiltersWire({}, bases.slice(1))).toBeNull();
});
