import type { TableView } from '../../table-view/table-view';
import { pickedTableOf } from '../../table-view/picked-views';
import type { CustomTable } from '../table/custom-table';
import type { KeptRowFilters } from './kept-row-filters';
import { viewRowFilterBasis, type CurrentUser, type RowFilterBasis } from './row-filter-basis';
import type { ViewFiltersWire } from './row-filter-wire';
import { rowFilterOf } from './shown-row-filter';

export interface DrawnViewFilter {
  view: TableView;
  table: CustomTable;
  basis: RowFilterBasis;
}

/** The shown views and their filters. A view whose table is not loaded yet is left out. */
export const drawnViewFiltersOf = (
  views: readonly TableView[],
  tables: readonly CustomTable[],
  currentUser: CurrentUser,
): DrawnViewFilter[] =>
  views.flatMap((view) => {
    const table = pickedTableOf(view, tables);
    if (!table) return [];
    return [
      { view, table, basis: viewRowFilterBasis({ pickedView: view, pickedTable: table, currentUser }) },
    ];
  });

/** The filters for a request with several views. Null if no filter is active. */
export function viewFiltersWire(
  kept: KeptRowFilters,
  bases: readonly RowFilterBasis[],
): ViewFiltersWire | null {
  const filters = bases.flatMap((basis) => {
    const { wire } = rowFilterOf(kept, basis);
    return basis.key !== null && wire ? [[basis.key, wire.filters] as const] : [];
  });
  return filters.length > 0 ? { view_filters: Object.fromEntries(filters) } : null;
}
