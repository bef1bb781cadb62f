import { cardOrderOf, type CardOrder } from '@velmora/core/board/cards/card-order';
import type { GroupBatchAnswer } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import {
  readGroupBatch,
  readRowBatch,
  readRowGroups,
  type RowGroupsAnswer,
} from '@velmora/core/custom-data/rows-list/rows-list-requests';
import type { RowsQuery } from '@velmora/core/custom-data/rows-list/rows-query';
import type { ViewFiltersWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import {
  ordersQuery,
  type SortDirection,
  type SortLine,
} from '@velmora/core/custom-table/row-order/sort-line';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RowBatch } from '../../custom-data/rows-list/row-batches';
import type { AskedList, ShownList } from '../../custom-data/rows-list/shown-list';

/** What a request for the cards of the board contains. */
export interface BoardQuestion {
  rowState: RowState;
  scope: { board_views: readonly string[] };
  filter: ViewFiltersWire | null;
  search: string;
  /** The lines that are used for sorting. */
  lines: readonly SortLine[];
  groupedBy: { group_field: string; group_order: SortDirection } | null;
}

export interface BoardReadsParts {
  http: HttpClient;
  /** Returns the request for the current state of the board. */
  ask(): BoardQuestion;
  shownList: Pick<ShownList, 'answered' | 'showsOtherRowsThan'>;
  /** Not part of `BoardQuestion`, so that hiding a group does not read the cards again. */
  hiddenGroups(): string[];
}

/**
 * The requests for the cards. Those for further cards of a list use the filters and order of its first request, even if
 * the person has selected others since.
 */
export interface BoardReads {
  read(offset: number, askAnew: boolean): Promise<RowBatch>;
  readGroups(askAnew: boolean): Promise<RowGroupsAnswer>;
  readGroupBatch(token: string, offset: number): Promise<GroupBatchAnswer>;
  asked(): BoardQuestion;
  /** Must be called when a response has come. The cards then have the order that was requested last. */
  answered(): void;
  /** Must be called when the newest read has failed. Returns whether the cards on the screen must be removed. */
  failed(): boolean;
  /** The order of the cards on the screen. */
  order(): CardOrder | null;
}

export function createBoardReads({ http, ask, shownList, hiddenGroups }: BoardReadsParts): BoardReads {
  let newest: BoardQuestion | null = null;
  let order = cardOrderOf([]);
  const question = (askAnew = false) => (newest = askAnew || !newest ? ask() : newest);

  return {
    read(offset, askAnew) {
      const asked = question(askAnew);
      return readRowBatch(http, asked.rowState, asked.scope, { ...queryOf(asked), offset });
    },

    async readGroups(askAnew) {
      const asked = question(askAnew);
      if (!asked.groupedBy) return { groups: [], rowCount: 0 };
      const skip = hiddenGroups();
      const query = { ...queryOf(asked), ...asked.groupedBy, ...(skip.length > 0 && { skip }) };
      return readRowGroups(http, asked.rowState, asked.scope, query);
    },

    async readGroupBatch(token, offset) {
      const asked = question();
      if (!asked.groupedBy) return { key: null, count: 0, rows: [] };
      const query = { ...queryOf(asked), ...asked.groupedBy };
      return readGroupBatch(http, asked.rowState, asked.scope, query, token, offset);
    },

    asked: question,
    answered() {
      order = cardOrderOf(question().lines);
      shownList.answered(listAskedBy(question()));
    },
    failed: () => shownList.showsOtherRowsThan(listAskedBy(question())),
    order: () => order,
  };
}

const listAskedBy = ({ lines, groupedBy, ...rows }: BoardQuestion): AskedList => ({
  rows,
  arrangement: [lines, groupedBy],
});

const queryOf = ({
  filter,
  search,
  lines,
}: Pick<BoardQuestion, 'filter' | 'search' | 'lines'>): RowsQuery => {
  const orders = ordersQuery(lines);
  return { grid: 'board', filter, search, ...(orders.length > 0 && { orders }) };
};
