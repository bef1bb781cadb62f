/*
 * Runs the filter hook and the menu hook together in one rendered hook, over two views of one
 * table, and counts how often an action has the rows read again. The menu's set goes to the first
 * view's tab, while its clear and its Row State pick go to actions that cover both views. The
 * steps share one set of stores and build on each other, so their order matters.
 */
import { viewRowFilterBasis } from '@velmora/core/custom-table/row-filter/row-filter-basis';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { tableViewShapes } from '@velmora/core/table-view/table-view';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import * as v from 'valibot';
import { expect, onTestFinished, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createRowStateStore } from '../../table-view/row-state-store';
import { createRowFilterStore } from './row-filter-store';
import { useRowFilterMenu } from './use-row-filter-menu';
import { useViewRowFilters } from './use-view-row-filters';

const table = v.parse(customTableShape, { id: 't', name: '書', fields: [] });
const drawn = ['a', 'b'].map((id) => {
  const view = v.parse(tableViewShapes.board, { id, name: id, custom_table_id: 't' });
  return {
    view,
    table,
    basis: viewRowFilterBasis({ pickedView: view, pickedTable: table, currentUser: null }),
  };
});
const title = (contains: string) => ({ kind: 'text', fieldType: 'title', contains }) as const;

test('each action in the 篩選 menu reads the rows once, or not at all', async () => {
  // Registered before anything is stored, so that localStorage is emptied even if an expectation
  // fails.
  onTestFinished(() => localStorage.clear());
  let reads = 0;
  const rowState = createRowStateStore();
  const rowFilter = createRowFilterStore({
    page: 'board',
    localMemory: createBrowserLocalMemory(),
    mayLackFields: () => false,
    onChangedWithoutSet() {},
  });
  const { result, act } = await renderHook(() => {
    const filters = useViewRowFilters({ rowFilter, rowState }, drawn, () => reads++);
    const menu = useRowFilterMenu({
      view: rowState.getState().picked,
      onSet: filters.tabs[0]!.onSet,
      onClear: filters.clearAll,
      onPickView: filters.pickView,
    });
    return { ...filters, menu };
  });
  // Sets the counter to zero first, so that each number belongs to one step. Waiting for `act`
  // lets `result.current` hold the newest render before the next step uses it.
  const readsOf = async (step: () => void) => {
    reads = 0;
    await act(step);
    return reads;
  };

  expect(await readsOf(() => result.current.clearAll())).toBe(0);
  expect(await readsOf(() => result.current.menu.setLine('title', title('潮')))).toBe(1);
  expect(await readsOf(() => result.current.tabs[1]!.onSet('title', title('燈')))).toBe(1);
  // One filter in each of the two views gives 1 + 1 = 2. The state 'rows' alone would not allow
  // clearing, so the `true` comes from the filters.
  expect([result.current.count, result.current.canClear('rows')]).toEqual([2, true]);
  expect(await readsOf(() => result.current.menu.pickRowState('archive'))).toBe(1);
  // Goes past the menu's own comparison, so here it is the result of the store's `pick` that
  // prevents a second read.
  expect(await readsOf(() => result.current.pickView('archive'))).toBe(0);

  // Text that was typed just before everything was cleared is ignored.
  const { menu } = result.current;
  // Two filters and the Row State change together, but their results are joined into one answer,
  // hence one read.
  expect(await readsOf(menu.clearAll)).toBe(1);
  // `menu` was taken before the clearing and still holds `clears` 0, while the store is at 1, so
  // the text is dropped.
  expect(await readsOf(() => menu.setLine('title', title('潮間帶')))).toBe(0);
  // The keys are '1:title' and '0:title', which makes React mount a new input.
  expect(result.current.menu.keyOf({ key: 'title' })).not.toBe(menu.keyOf({ key: 'title' }));
  expect([result.current.count, rowState.getState().picked]).toEqual([0, 'rows']);
});
