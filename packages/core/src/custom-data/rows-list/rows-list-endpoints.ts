import * as v from 'valibot';
import { filterLinesWireShape } from '../../custom-table/row-filter/row-filter-wire';
import { ROW_STATES } from '../../custom-table/row-filter/row-state';
import { sortDirectionShape, sortOrdersShape } from '../../custom-table/row-order/sort-line';
import { columnFiguresShape } from '../../dataset/statistics/column-figures';
import { endpoint, idAsText, numberAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { customDataRowShape } from '../row/custom-data-row';
import { ROWS_PATH } from '../row/row-endpoints';

const ids = v.optional(v.array(v.string()));
const flag = v.optional(v.picklist(['1']));

/** The parameters that requests for rows and for statistics have in common. */
const rowsQueryEntries = {
  view: v.picklist(ROW_STATES),

  // At most one of these three is set. Without any, the rows of all the person's Board Views are returned.
  board_views: ids,
  calendar_views: ids,
  dataset_view: v.optional(v.string()),

  /** With "board", each row has its body, pinned rows come first, and the total number of rows is left out. */
  grid: v.optional(v.picklist(['rows', 'board'])),

  /** If missing, the site uses the default order of the list. */
  orders: v.optional(sortOrdersShape),
  /** A single sort order, as the requests for offline copies send it. */
  order_by: v.optional(v.string()),
  order_direction: v.optional(sortDirectionShape),

  /** The site refuses an unknown filter with a 422. */
  filters: v.optional(filterLinesWireShape),
  /** The filters by view id, for a request with several views. */
  view_filters: v.optional(v.record(v.string(), filterLinesWireShape)),
  search: v.optional(v.string()),
};

const groupQueryEntries = {
  ...rowsQueryEntries,
  /** The id of the field. */
  group_field: v.string(),
  group_order: sortDirectionShape,
  statistics: flag,
  with_content: flag,
};

const rowsShape = rowsOf(customDataRowShape);
const count = v.fallback(v.nullish(v.number(), null), null);
/** Missing unless the request asked for them. */
const statisticsShape = lenientOptional(columnFiguresShape);

const batchShape = v.pipe(
  v.object({
    data: v.custom<v.InferInput<typeof rowsShape>>(Array.isArray, 'Expected a list'),
    row_count: count,
    statistics: statisticsShape,
  }),
  v.transform(({ data, ...answer }) => ({
    ...answer,
    data: v.parse(rowsShape, data),
    /**
     * Also counts broken rows, which are left out of `data`. A board gets no total number, so a batch that is not full
     * counts as the last one.
     */
    sentRows: data.length,
  })),
);

const groupBatchShape = v.object({
  /** The id of an option or a person, or "ticked". Null for the group of rows without a value. */
  key: v.nullish(idAsText, null),
  count,
  rows: rowsShape,
  statistics: statisticsShape,
});

const rowGroupShape = v.object({
  ...groupBatchShape.entries,
  /** The person of the group. Only set if the rows are grouped by a 人員 field. */
  person: lenientOptional(
    v.object({ id: idAsText, name: v.nullish(v.string(), null), avatarUrl: v.nullish(v.string(), null) }),
  ),
});

export const rowsListEndpoints = {
  /** Returns at most 100 rows. */
  rows: endpoint({
    method: 'GET',
    path: ROWS_PATH,
    query: v.object({ ...rowsQueryEntries, offset: numberAsText, statistics: flag, with_content: flag }),
    answer: batchShape,
  }),
  /**
   * Returns every group with its first 25 rows: options in the order of the field, people by name, ticked rows first.
   * With `desc`, this order is reversed. The group of rows without a value is always last, except for a check box.
   */
  groups: endpoint({
    method: 'GET',
    path: `${ROWS_PATH}/groups`,
    query: v.object({
      ...groupQueryEntries,
      /** The tokens of the groups for which only the number of rows is returned. */
      skip: ids,
      /** The tokens of the groups without statistics. */
      skip_figures: ids,
    }),
    answer: v.object({ groups: rowsOf(rowGroupShape), row_count: count }),
  }),
  /** Returns the next 25 rows of one group. */
  group: endpoint({
    method: 'GET',
    path: `${ROWS_PATH}/group`,
    query: v.object({
      ...groupQueryEntries,
      /** The token of the group. */
      group: v.string(),
      offset: numberAsText,
    }),
    answer: groupBatchShape,
  }),
  statistics: endpoint({
    method: 'GET',
    path: `${ROWS_PATH}/statistics`,
    query: v.object(rowsQueryEntries),
    answer: columnFiguresShape,
  }),
};

export type RowsQueryWire = v.InferInput<typeof rowsListEndpoints.statistics.query>;
export type RowGroup = v.InferOutput<typeof rowGroupShape>;
export type GroupBatchAnswer = v.InferOutput<typeof groupBatchShape>;
