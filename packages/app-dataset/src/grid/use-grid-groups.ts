/*
 * Builds the `groups` part of the grid's rows from the stores: the groups to show, which are
 * folded, and how to read the statistics of each. Figures come from the groups store by token and
 * are turned into a statistic line only when `lineOf` is called. Those lines are cached by figures
 * object, for as long as the view and the columns stay the same.
 */
import { shownGroupsOf } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { ColumnFigures } from '@velmora/core/dataset/statistics/column-figures';
import { viewStatisticLine, type StatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { useRowGroups } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { useDatasetOrder } from '@velmora/hooks/dataset/use-dataset-view';
import { useCallback, useMemo } from 'react';
import { useStore } from 'zustand';
import type { GridGroups } from './row-grid-props';

interface GroupsBasis {
  view: DatasetView;
  columns: readonly GridColumn[];
  offline: boolean;
}

/** Returns the Row Groups of the current view. Null if its rows are not grouped. */
export function useGridGroups(
  stores: DatasetStores,
  { view, columns, offline }: GroupsBasis,
): GridGroups | null {
  const isGrouped = useStore(stores.rows.store, (state) => state.isGrouped);
  const groups = useRowGroups(stores.groups);
  const figures = useStore(stores.groups.store, (state) => state.figures);
  const { grouping, groupField: field } = useDatasetOrder(stores);
  // A new view or new columns make a new reader with an empty cache, since a line depends on both.
  const lineOf = useMemo(() => groupLineReader(view, columns), [view, columns]);

  const onMore = useCallback((token: string) => void stores.groups.more(token), [stores.groups]);

  // Must stay below all hooks, which have to run on each render. The field is tested too, as rows
  // may be marked as grouped while no group field is found.
  if (!isGrouped || !field) return null;
  return {
    field,
    list: shownGroupsOf(groups, grouping),
    folded: grouping.folded,
    onMore,
    onFold: stores.toggleFoldedGroup,
    // Offline, no group shows statistics. A group without figures gets the shared empty object, so
    // that its line is cached as well.
    lineOf: (token) => (offline ? null : lineOf(figures[token] ?? NO_FIGURES)),
  };
}

/**
 * One constant object, because the cache goes by identity. A new `{}` for each call would miss it
 * each time.
 */
const NO_FIGURES: ColumnFigures = {};

/** Returns the same object for the same statistics, so that a group is not rendered again. */
function groupLineReader(view: DatasetView, columns: readonly GridColumn[]) {
  const known = new WeakMap<ColumnFigures, StatisticLine | null>();
  return (figures: ColumnFigures) => {
    const read = { figures, figuresViewId: view.id, failed: false };
    // Tests with `has` because null is a valid cached result. Testing the value itself would
    // compute such a line again on each call.
    const line = known.has(figures) ? known.get(figures)! : viewStatisticLine(view, columns, read);
    known.set(figures, line);
    return line;
  };
}
