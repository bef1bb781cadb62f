/*
 * Serves the lists of rows behind the views: flat batches, groups, further rows of one group, and
 * statistics alone. `findRows` first settles which rows the reader sees and in what order, and
 * only then are they grouped, cut into batches and turned into replies. Counts and statistics thus
 * cover the full result and not just the batch that is sent. Statistics also ignore the search,
 * which takes a second `findRows` when there is one.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import { groupKindOf } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { ColumnFigures } from '@velmora/core/dataset/statistics/column-figures';
import { isColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import type { StoredView } from '../../table-view/stored-view';
import { personValueOf } from '../field-values';
import { figureOf } from '../figures';
import { rowAnswer, type RowReply } from '../row-answer';
import { createRowReader, type RowReader } from '../row-reader';
import { countedItems } from '../sent-value';
import type { StoredRow } from '../stored-row';
import { findRows, type FoundRows, type RowsQuery } from './find-rows';
import { groupFieldOf, groupRows, type RowGroup } from './group-rows';

/**
 * With 230 rows, an offset of 200 sends the last 30, while `row_count` stays 230.
 */
const ROWS_PER_BATCH = 100;
/**
 * The size of a group's first batch and also of each later one, so after the first 25 rows a
 * client goes on with offset 25 on the route for a single group.
 */
const ROWS_PER_GROUP = 25;

export const rowsListRoutes = [
  serve(rowsListEndpoints.rows, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    // This local `found` hides the imported helper of the same name inside this handler. The
    // handler for a single group uses the helper.
    const found = findRows(reader, query);
    const sent = repliesOf(site, reader, found, query);
    return {
      data: found.rows.slice(query.offset, query.offset + ROWS_PER_BATCH).map(sent),
      row_count: query.grid === 'board' ? null : found.rows.length,
      ...(query.statistics &&
        found.views[0] && {
          statistics: columnFigures(reader, found.views[0], rowsWithoutSearch(reader, found, query)),
        }),
    };
  }),

  serve(rowsListEndpoints.groups, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const { groups, sent, figuresOf, isOfPeople, rowCount } = groupedRows(reader, query);
    return {
      groups: groups.map(({ key, rows }) => {
        const token = groupTokenOf(key);
        // A skipped group keeps its key and its count and only loses its rows. Its figures are
        // left out separately, through `skip_figures`.
        const isSkipped = query.skip?.includes(token);
        return {
          key,
          ...(isOfPeople && key !== null && { person: personValueOf(site, key) }),
          count: rows.length,
          rows: isSkipped ? [] : rows.slice(0, ROWS_PER_GROUP).map(sent),
          ...(!query.skip_figures?.includes(token) && figuresOf(key)),
        };
      }),
      row_count: rowCount,
    };
  }),

  serve(rowsListEndpoints.group, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const { groups, sent, figuresOf } = groupedRows(reader, query);
    // A group of a person exists only while it has rows, so asking for one that has become empty
    // is refused. A group of a choice remains and answers with a count of 0.
    const { key, rows } = found(groups.find((group) => groupTokenOf(group.key) === query.group));
    return {
      key,
      count: rows.length,
      rows: rows.slice(query.offset, query.offset + ROWS_PER_GROUP).map(sent),
      ...figuresOf(key),
    };
  }),

  serve(rowsListEndpoints.statistics, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    // The empty text replaces the query's own search, since the default in `findRows` applies only
    // when `search` is undefined.
    const { rows, views } = findRows(reader, query, { search: '' });
    return views[0] ? columnFigures(reader, views[0], rows) : {};
  }),
];

type GroupsQuery = RowsQuery & {
  group_field: string;
  group_order: SortDirection;
  statistics?: '1';
  with_content?: '1';
};

function groupedRows(reader: RowReader, query: GroupsQuery) {
  const { site } = reader;
  const listed = findRows(reader, query);
  // `findRows` gives fields only when there is exactly one view. Several views or none therefore
  // end here with a 422, and the code below can rely on `views[0]`.
  const field = groupFieldOf(listed.fields, query.group_field);
  const grouped = (rows: StoredRow[]): RowGroup[] => groupRows(site, rows, field, query.group_order);
  // Groups the rows a second time without the search, and only when statistics are asked for. The
  // counts still come from the searched rows, so a group can show a count of 3 above a sum over 10
  // rows.
  const counted = query.statistics && grouped(rowsWithoutSearch(reader, listed, query));

  return {
    groups: grouped(listed.rows),
    rowCount: listed.rows.length,
    isOfPeople: groupKindOf(field) === 'person',
    sent: repliesOf(site, reader, listed, query),
    // Gives a falsy value when no statistics were asked for, and spreading that into a reply adds
    // nothing.
    figuresOf(key: string | null) {
      const rows = counted && counted.find((group) => group.key === key)?.rows;
      return rows && { statistics: columnFigures(reader, listed.views[0]!, rows) };
    },
  };
}

/**
 * Takes the found rows first and returns the function that answers for one row. Pass it only rows
 * from that same result, because `viewOf` knows no others. Boards get the content without asking,
 * other grids only with `with_content`.
 */
const repliesOf =
  (
    site: Site,
    reader: RowReader,
    { viewOf }: FoundRows,
    { grid, with_content }: RowsQuery & { with_content?: '1' },
  ) =>
  (row: StoredRow): RowReply =>
    rowAnswer(reader, row, {
      view: viewOf(row),
      withContent: grid === 'board' || with_content === '1',
    });

/** The statistics below a grid include the rows that its search hides. */
const rowsWithoutSearch = (reader: RowReader, { rows }: FoundRows, query: RowsQuery): StoredRow[] =>
  query.search ? findRows(reader, query, { search: '' }).rows : rows;

/** Calculates the statistics that the view shows under its columns, for these rows. */
function columnFigures(reader: RowReader, view: StoredView, rows: StoredRow[]): ColumnFigures {
  const { site } = reader;
  const { fields } = site.tables.customTables.get(view.tableId)!;
  const seen = reader.rightsIn(view.id).fields;
  return Object.fromEntries(
    Object.entries(view.settings.column_statistics ?? {}).flatMap(([token, kind]) => {
      const field = fields.find(({ id }) => id === fieldIdOf(token));
      if (!isColumnStatistic(kind) || !seesEntry(seen, token) || (!field && token !== 'title')) return [];
      const column = rows.map((row) => countedItems(reader, row, field ?? 'title'));
      // The pair is wrapped twice because `flatMap` removes one level of array, which leaves the
      // `[token, figure]` entries that `Object.fromEntries` needs.
      return [[token, { kind, value: figureOf(kind, column) }]];
    }),
  );
}
