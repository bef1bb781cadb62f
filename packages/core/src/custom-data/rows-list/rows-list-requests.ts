import type { RowFilterWire } from '../../custom-table/row-filter/row-filter-wire';
import type { RowState } from '../../custom-table/row-filter/row-state';
import type { ColumnFigures } from '../../dataset/statistics/column-figures';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { CustomDataRow } from '../row/custom-data-row';
import { rowsListEndpoints, type GroupBatchAnswer, type RowGroup } from './rows-list-endpoints';
import {
  extrasOf,
  groupParams,
  rowsParams,
  type GroupedRowsQuery,
  type RowsQuery,
  type RowsScope,
} from './rows-query';

/** At most 100 rows from a position in the list. */
export interface RowBatchAnswer {
  rows: CustomDataRow[];
  /** The number of received rows, including broken ones. */
  sentRows: number;
  /** The number of rows in the whole list. Null for a board, and for an offline copy. */
  rowCount: number | null;
  /** Only set if the request asked for them. */
  statistics?: ColumnFigures;
}

export interface RowGroupsAnswer {
  groups: RowGroup[];
  rowCount: number | null;
}

const EVERY_BOARD: RowsScope = { board_views: [] };

export async function readRowBatch(
  http: HttpClient,
  view: RowState,
  scope: RowsScope = EVERY_BOARD,
  query: RowsQuery & { offset?: number } = {},
): Promise<RowBatchAnswer> {
  const { data, sentRows, row_count, statistics } = await call(http, rowsListEndpoints.rows, {
    query: { ...rowsParams(view, scope, query), offset: query.offset ?? 0, ...extrasOf(query) },
  });
  return { rows: data, sentRows, rowCount: row_count, ...(statistics && { statistics }) };
}

/** Every group, each with its first 25 rows. */
export async function readRowGroups(
  http: HttpClient,
  view: RowState,
  scope: RowsScope,
  query: GroupedRowsQuery,
): Promise<RowGroupsAnswer> {
  const { groups, row_count } = await call(http, rowsListEndpoints.groups, {
    query: groupParams(view, scope, query),
  });
  return { groups, rowCount: row_count };
}

/** The next 25 rows of one group. */
export const readGroupBatch = (
  http: HttpClient,
  view: RowState,
  scope: RowsScope,
  query: GroupedRowsQuery,
  token: string,
  offset: number,
): Promise<GroupBatchAnswer> =>
  call(http, rowsListEndpoints.group, {
    query: { ...groupParams(view, scope, query), group: token, offset },
  });

/** Only the statistics. They include all rows that match the filter, whatever the search text is. */
export const readColumnStatistics = (
  http: HttpClient,
  datasetViewId: string,
  { view, filter }: { view: RowState; filter: RowFilterWire | null },
): Promise<ColumnFigures> =>
  call(http, rowsListEndpoints.statistics, {
    query: rowsParams(view, { dataset_view: datasetViewId }, { filter }),
  });
