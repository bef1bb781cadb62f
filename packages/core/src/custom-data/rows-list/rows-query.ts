import type { RowFilterWire, ViewFiltersWire } from '../../custom-table/row-filter/row-filter-wire';
import type { RowState } from '../../custom-table/row-filter/row-state';
import type { SortDirection, SortOrders } from '../../custom-table/row-order/sort-line';
import type { RowsQueryWire } from './rows-list-endpoints';

/** The views whose rows are read. An empty list of Board Views means all those of the person. */
export type RowsScope =
  | { board_views: readonly string[] }
  | { calendar_views: readonly string[] }
  | { dataset_view: string };

export interface RowsQuery {
  /** With "board", each row has its body, pinned rows come first, and the total number of rows is left out. */
  grid?: 'rows' | 'board';
  orders?: SortOrders | null;
  /** Ignored if `orders` is set. */
  order?: { order_by: string; order_direction: SortDirection } | null;
  filter?: RowFilterWire | ViewFiltersWire | null;
  search?: string;
  statistics?: boolean;
  withContent?: boolean;
}

export interface GroupedRowsQuery extends RowsQuery {
  /** The id of the field by which the rows are grouped. */
  group_field: string;
  group_order: SortDirection;
  /** The tokens of the groups for which only the number of rows is returned. */
  skip?: readonly string[];
  /** The tokens of the groups without statistics. */
  skip_figures?: readonly string[];
}

/** The parameters that requests for rows and for statistics have in common. */
export function rowsParams(view: RowState, scope: RowsScope, query: RowsQuery = {}): RowsQueryWire {
  const search = query.search?.trim();
  return {
    view,
    ...(scope as object),
    ...(query.grid && { grid: query.grid }),
    ...(query.orders ? { orders: query.orders } : query.order),
    ...query.filter,
    ...(search && { search }),
  };
}

export const groupParams = (view: RowState, scope: RowsScope, query: GroupedRowsQuery) => ({
  ...rowsParams(view, scope, query),
  group_field: query.group_field,
  group_order: query.group_order,
  ...(query.skip && { skip: [...query.skip] }),
  ...extrasOf(query),
  ...(query.skip_figures && { skip_figures: [...query.skip_figures] }),
});

export const extrasOf = ({ statistics, withContent }: RowsQuery) => ({
  ...(statistics && { statistics: '1' as const }),
  ...(withContent && { with_content: '1' as const }),
});
