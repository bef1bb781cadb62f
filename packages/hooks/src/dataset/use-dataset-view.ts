import { groupFieldOffersOf, NO_GROUPING } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import { viewSortOffersOf } from '@velmora/core/custom-table/row-order/sort-offers';
import { columnDirectionsOf } from '@velmora/core/dataset/columns/column-sort';
import { useMemo, useSyncExternalStore } from 'react';
import { useViewRowFilters, type ViewRowFilters } from '../custom-table/row-filter/use-view-row-filters';
import { useHeldSortSetting } from '../custom-table/row-order/use-held-sort-setting';
import { shownOrderOf, type ShownOrder } from '../custom-table/row-order/shown-order';
import type { DatasetStores } from './dataset-stores';
import type { PickedDatasetView } from './page/picked-view';

/** The shown view, its table and its columns. Everything that has not changed keeps its object. */
export const usePickedDatasetView = ({
  picked,
  subscribeToPicked,
}: Pick<DatasetStores, 'picked' | 'subscribeToPicked'>): PickedDatasetView =>
  useSyncExternalStore(subscribeToPicked, picked);

const NOTHING_TO_SORT: ShownOrder = {
  offers: [],
  lines: [],
  groupOffers: [],
  grouping: NO_GROUPING,
  groupField: null,
};

/** The order and the groups of the shown view, limited to what its table currently allows. */
export function useDatasetOrder(stores: DatasetStores): ShownOrder {
  const { view, table } = usePickedDatasetView(stores);
  const kept = useHeldSortSetting(stores.sortSetting);
  return useMemo(() => {
    if (!view || !table) return NOTHING_TO_SORT;
    const offers = viewSortOffersOf(view, table);
    return shownOrderOf(kept, { offers, groupOffers: groupFieldOffersOf(table, view.field_words), table });
  }, [view, table, kept]);
}

/** The sort direction of each sorted column, by column id. */
export function useColumnDirections(stores: DatasetStores): ReadonlyMap<string, SortDirection> {
  const { columns } = usePickedDatasetView(stores);
  const { lines } = useDatasetOrder(stores);
  return useMemo(() => columnDirectionsOf(lines, columns), [lines, columns]);
}

/** The state and actions of the 篩選 menu for the shown view. */
export function useDatasetRowFilter(stores: DatasetStores): ViewRowFilters {
  const { view, table } = usePickedDatasetView(stores);
  const { filterBasis, rows } = stores;
  const drawn = useMemo(
    () => (view && table ? [{ view, table, basis: filterBasis() }] : []),
    [view, table, filterBasis],
  );
  return useViewRowFilters(stores, drawn, rows.load);
}
