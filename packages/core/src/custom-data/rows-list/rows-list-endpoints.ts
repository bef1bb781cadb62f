import * as v from 'valibot';
import { filterLinesWireShape } from '../../custom-table/row-filter/row-filter-wire';
import { ROW_STATES } from '../../custom-table/row-filter/row-state';
import { sortDirectionShape, sortOrdersShape } from '../../custom-table/row-order/sort-line';
import { columnFiguresShape } from '../../dataset/statistics/column-figures';
import { endpoint, idAsText, numberAsText, orAbsent, rowsOf } from '../../http/endpoint';
import { customDataRowShape } from '../row/custom-data-row';
import { ROWS_PATH } from '../row/row-endpoints';

const ids = v.optional(v.array(v.string()));
const flag = v.optional(v.picklist(['1']));

/** What a read of rows and a read of the figures over them share. */
const rowsQueryEntries = {
  view: v.picklist(ROW_STATES),

  // At most one of these three. Without any, the rows of every Board View of the reader.
  board_views: ids,
  calendar_views: ids,
  dataset_view: v.optional(v.string()),

  /** "board": each row has its body, pinned rows come first, and the answer has no Row Count. */
  grid: v.optional(v.picklist(['rows', 'board'])),

  /** Without an order the list has its own. */
  orders: v.optional(sortOrdersShape),
  /** A single order, which a copy for offline use asks for. */
  order_by: v.optional(v.string()),
  order_direction: v.optional(sortDirectionShape),

  /** A line that the site does not know is refused with a 422. */
  filters: v.optional(filterLinesWireShape),
  /** By the view's id, where several views are read at once. */
  view_filters: v.optional(v.record(v.string(), filterLinesWireShape)),
  search: v.optional(v.string()),
};

const groupQueryEntries = {
  ...rowsQueryEntries,
  /** The field's id. */
  group_field: v.string(),
  group_order: sortDirectionShape,
  statistics: flag,
  with_content: flag,
};

const rows = rowsOf(customDataRowShape);
const count = v.fallback(v.nullish(v.number(), null), null);
/** Absent unless they were asked for. */
const statistics = orAbsent(columnFiguresShape);

const batchShape = v.pipe(
  v.object({
    data: v.custom<v.InferInput<typeof rows>>(Array.isArray, 'Expected a list'),
    row_count: count,
    statistics,
  }),
  v.transform(({ data, ...answer }) => ({
    ...answer,
    data: v.parse(rows, data),
    /** Also counts rows of a wrong shape, which are left out: a board takes a batch that is not full for its last. */
    sentRows: data.length,
  })),
);

const groupBatchShape = v.object({
  /** A choice's id, a person's id, the ticked key, or null for the Empty Group. */
  key: v.nullish(idAsText, null),
  count,
  rows,
  statistics,
});

const rowGroupShape = v.object({
  ...groupBatchShape.entries,
  /** Whom the group stands for, under a 人員 field. */
  person: orAbsent(
    v.object({ id: idAsText, name: v.nullish(v.string(), null), avatarUrl: v.nullish(v.string(), null) }),
  ),
});

export const rowsListEndpoints = {
  /** At most 100 rows. */
  rows: endpoint({
    method: 'GET',
    path: ROWS_PATH,
    query: v.object({ ...rowsQueryEntries, offset: numberAsText, statistics: flag, with_content: flag }),
    answer: batchShape,
  }),
  /**
   * Every group with its first 25 rows, in the Group Order: choices by their place in the field, people by name, ticked
   * rows first. The Empty Group comes last in both directions, except under a tick box, where it changes sides.
   */
  groups: endpoint({
    method: 'GET',
    path: `${ROWS_PATH}/groups`,
    query: v.object({
      ...groupQueryEntries,
      /** The tokens of groups that are answered by their count alone. */
      skip: ids,
      /** The tokens of groups without figures. */
      skip_figures: ids,
    }),
    answer: v.object({ groups: rowsOf(rowGroupShape), row_count: count }),
  }),
  /** The next 25 rows of one group. */
  group: endpoint({
    method: 'GET',
    path: `${ROWS_PATH}/group`,
    query: v.object({
      ...groupQueryEntries,
      /** The group's token. */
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
