import {
  readGroupBatch,
  readRowBatch,
  readRowGroups,
  type RowGroupsAnswer,
} from '@velmora/core/custom-data/rows-list/rows-list-requests';
import type { GroupBatchAnswer } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import type { GroupedRowsQuery, RowsQuery } from '@velmora/core/custom-data/rows-list/rows-query';
import {
  skipFigureTokensOf,
  skipTokensOf,
  type RowGroupingSetting,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortOrders } from '@velmora/core/custom-table/row-order/sort-line';
import type { RowFilterWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RowBatch } from '../../custom-data/rows-list/row-batches';
import type { AskedList } from '../../custom-data/rows-list/shown-list';
import type { ColumnStatisticsReads } from '../columns/column-statistics';

/** What a request for the rows of the grid contains. */
export interface GridQuestion {
  viewId: string;
  view: RowState;
  filter: RowFilterWire | null;
  search: string;
  orders: SortOrders;
  grouping: RowGroupingSetting;
}

export interface GridReadsParts {
  http: HttpClient;
  statistics: Pick<ColumnStatisticsReads, 'begin'>;
  /** The request for the current state of the page. Null if no view is shown. */
  now(): GridQuestion | null;
  groupFigures(): boolean;
  /** Called when a request is sent that starts the list again. */
  onAsked(question: GridQuestion | null): void;
}

/**
 * The requests of the grid. Only the first one uses the current filters and order. Those for further rows repeat the
 * values of the first.
 */
export function createGridReads({ http, statistics, now, groupFigures, onAsked }: GridReadsParts) {
  let asked: GridQuestion | null = null;
  const ask = () => {
    asked = now();
    onAsked(asked);
    return asked;
  };

  return {
    async read(offset: number): Promise<RowBatch> {
      const question = offset === 0 ? ask() : asked;
      if (!question) return { rows: [], rowCount: null };
      const { viewId, view } = question;
      const readBatch = (more: object) =>
        readRowBatch(http, view, { dataset_view: viewId }, { ...queryOf(question), offset, ...more });
      if (offset > 0) return readBatch({});

      const settle = statistics.begin();
      try {
        const batch = await readBatch({ statistics: true });
        settle(batch.statistics ?? {});
        return batch;
      } catch (error) {
        settle(null);
        throw error;
      }
    },

    async readGroups(): Promise<RowGroupsAnswer> {
      const question = ask();
      const query = question && groupedQueryOf(question, groupFigures());
      if (!query) return { groups: [], rowCount: 0 };
      const { viewId, view, grouping } = question;
      const skipped = { skip: skipTokensOf(grouping), skip_figures: skipFigureTokensOf(grouping) };
      return readRowGroups(http, view, { dataset_view: viewId }, { ...query, ...skipped });
    },

    async readGroupBatch(token: string, offset: number): Promise<GroupBatchAnswer> {
      const query = asked && groupedQueryOf(asked, groupFigures());
      if (!asked || !query) return { key: null, count: 0, rows: [] };
      return readGroupBatch(http, asked.view, { dataset_view: asked.viewId }, query, token, offset);
    },
  };
}

/** Whether both request the same rows, regardless of order and groups. */
export function asksForSameRows(one: GridQuestion | null, other: GridQuestion | null): boolean {
  if (!one || !other) return one === other;
  return holdsSameData(rowsAskedBy(one), rowsAskedBy(other));
}

/** The values by which two lists differ. Hidden and collapsed groups are not included. */
export const listAskedBy = (question: GridQuestion): AskedList => {
  const { field, order } = question.grouping;
  return { rows: rowsAskedBy(question), arrangement: [question.orders, field && [field, order]] };
};

const rowsAskedBy = ({ viewId, view, filter, search }: GridQuestion) => ({ viewId, view, filter, search });

const queryOf = ({ filter, search, orders }: GridQuestion): RowsQuery => ({
  grid: 'rows',
  orders,
  filter,
  search,
});

function groupedQueryOf(question: GridQuestion, statistics: boolean): GroupedRowsQuery | null {
  const { field, order } = question.grouping;
  return field === null ? null : { ...queryOf(question), group_field: field, group_order: order, statistics };
}
