import { canClear, clearRowFilterAndRowState } from '@velmora/core/custom-table/row-filter/clear-row-filter';
import type { DrawnViewFilter } from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import type { FieldFilterValue, RowFilter } from '@velmora/core/custom-table/row-filter/field-filter';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { rowFilterOf } from '@velmora/core/custom-table/row-filter/shown-row-filter';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { FieldAccessMap } from '@velmora/core/custom-table/table/field-access';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import type { RowStateStore } from '../../table-view/row-state-store';
import type { RowFilterStore } from './row-filter-store';

/** What the 篩選 menu shows for one view. */
export interface RowFilterTab {
  /** The id of the view. */
  key: string;
  name: string;
  table: CustomTable;
  fieldAccess?: FieldAccessMap;
  filter: RowFilter;
  /** The number of active filters. */
  count: number;
  /** Changes or removes the filter of a field. */
  onSet(key: string, value: FieldFilterValue | null): void;
}

export interface ViewRowFilters {
  /** In the order in which the views are shown. */
  tabs: RowFilterTab[];
  /** The number on the 篩選 button. A Row State other than 一般 counts as one more. */
  count: number;
  canClear(state: RowState): boolean;
  clearAll(): void;
  pickView(next: RowState): void;
}

/** The Row Filters of the shown views. An action reads the rows again once, or not at all if nothing has changed. */
export function useViewRowFilters(
  { rowFilter, rowState }: { rowFilter: RowFilterStore; rowState: RowStateStore },
  drawn: readonly DrawnViewFilter[],
  readAgain: () => unknown,
  /** Checks whether the newest request contained the current filters. */
  followSent?: () => unknown,
): ViewRowFilters {
  const kept = useStore(rowFilter, (state) => state.kept);
  const { set, clear, follow } = rowFilter.getState();

  useEffect(() => {
    follow(drawn.map(({ basis }) => basis));
    followSent?.();
  });

  const shown = drawn.map((each) => ({ ...each, ...rowFilterOf(kept, each.basis) }));
  const readIf = (hasChanged: boolean) => {
    if (hasChanged) readAgain();
  };

  return {
    tabs: shown.map(({ view, table, basis, filter, count }) => ({
      key: view.id,
      name: view.name,
      table,
      ...(view.field_words && { fieldAccess: view.field_words }),
      filter,
      count,
      onSet: (key, value) => readIf(set(basis, key, value)),
    })),
    count: shown.reduce((sum, { count }) => sum + count, 0),
    canClear: (state) =>
      state !== 'rows' || shown.some(({ filter, switched }) => canClear(filter, switched, state)),
    clearAll() {
      const clearEach = () => drawn.map(({ basis }) => clear(basis)).includes(true);
      readIf(clearRowFilterAndRowState({ clear: clearEach }, rowState.getState().pick));
    },
    pickView: (next) => readIf(rowState.getState().pick(next)),
  };
}
