import type { RowsQueryWire } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FilterLinesWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { found } from '../../../kit/refusal';
import type { StoredView } from '../../table-view/stored-view';
import { fieldValueKind, itemsOf } from '../field-values';
import { fieldsSeen, type RowReader } from '../row-reader';
import { stateOf, type StoredRow } from '../stored-row';
import { rowFilterOf } from './filter-rows';
import { sortRows } from './sort-rows';

/** The query for rows. The keys of its `orders` are only checked when the rows are sorted. */
export type RowsQuery = Omit<RowsQueryWire, 'orders'> & {
  orders?: { key: string; direction: 'asc' | 'desc' }[];
};

export interface FoundRows {
  /** In the order that the query asks for. */
  rows: StoredRow[];
  /** Returns the view through which the reader sees the row. */
  viewOf(row: StoredRow): StoredView;
  views: StoredView[];
  /** The fields that the reader sees. Empty for several tables, since they share no fields. */
  fields: CustomTableField[];
}

/** Finds every row that the query asks for. For the statistics under a grid, pass an empty `search`. */
export function findRows(
  reader: RowReader,
  query: RowsQuery,
  { search = query.search ?? '' } = {},
): FoundRows {
  const { site } = reader;
  const views = viewsAskedFor(reader, query);
  const viewOf = new Map<StoredRow, StoredView>();
  const words = search.trim().toLowerCase();

  for (const view of views) {
    const fields = fieldsOf(reader, view);
    const passes = rowFilterOf(site, filtersOf(query, view), fields, reader.personId);
    const holds = words === '' ? () => true : searchFor(reader, view, fields, words);
    for (const row of site.tables.customRows.all()) {
      if (row.tableId !== view.tableId || stateOf(row) !== query.view || viewOf.has(row)) continue;
      const isListed = query.view === 'trash' ? reader.may(row, 'delete') : reader.sees(row);
      if (isListed && passes(row) && holds(row)) viewOf.set(row, view);
    }
  }

  const fields = views.length === 1 ? fieldsOf(reader, views[0]!) : [];
  const { orders, order_by: key, order_direction: direction = 'asc' } = query;
  const lines = orders ?? (key ? [{ key, direction }] : []);
  return {
    rows: sortRows(site, [...viewOf.keys()], lines, fields, query.grid === 'board'),
    viewOf: (row) => viewOf.get(row)!,
    views,
    fields,
  };
}

const fieldsOf = (reader: RowReader, view: StoredView) =>
  fieldsSeen(reader.site.tables.customTables.get(view.tableId)!, reader.rightsIn(view.id));

const filtersOf = ({ filters, view_filters }: RowsQuery, view: StoredView): FilterLinesWire =>
  view_filters?.[view.id] ?? filters ?? {};

/** A missing dataset is refused. Of several boards or calendars, those that no longer exist are left out. */
function viewsAskedFor(reader: RowReader, query: RowsQuery): StoredView[] {
  const { tables } = reader.site;
  const openOf =
    (kind: TableViewKind) =>
    ({ id, kind: its }: StoredView) =>
      its === kind && reader.mayOpen(id);
  if (query.dataset_view !== undefined) {
    const view = tables.tableViews.get(query.dataset_view);
    return [found(view && openOf('dataset')(view) && view, '找不到這個資料集。')];
  }
  const kind = query.calendar_views ? 'calendar' : 'board';
  const ids = query.calendar_views ?? query.board_views;
  const open = tables.tableViews.all().filter(openOf(kind));
  return ids ? ids.flatMap((id) => open.find((view) => view.id === id) ?? []) : open;
}

function searchFor(
  reader: RowReader,
  view: StoredView,
  fields: CustomTableField[],
  words: string,
): (row: StoredRow) => boolean {
  const { site } = reader;
  const seesTitle = seesEntry(reader.rightsIn(view.id).fields, 'title');
  return (row) =>
    (seesTitle && row.title.toLowerCase().includes(words)) ||
    fields.some((field) => {
      if (field.type === 'formula') return reader.formulas.wordsOf(row, field).toLowerCase().includes(words);
      const { wordsOf } = fieldValueKind(field.type);
      return itemsOf(row, field).some((item) => wordsOf?.(item, field, site).toLowerCase().includes(words));
    });
}
