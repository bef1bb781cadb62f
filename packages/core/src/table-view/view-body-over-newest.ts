import { fieldListPiece, type FieldList } from '../custom-table/field-editor/field-list';
import type { FieldsOverNewest } from '../custom-table/field-editor/field-list-over-newest';
import { settingsAsSent, cardSettingsOf } from '../custom-table/field-layout/card-settings';
import { fieldIdOf, fieldTokenOf, type FieldLayoutEntry } from '../custom-table/field-layout/field-layout';
import { fieldLayoutCards } from '../custom-table/field-layout/row-layout';
import { newFieldPlaceOf, newFieldTokenOf } from '../custom-table/field-layout/sent-field-token';
import type { CustomTable } from '../custom-table/table/custom-table';
import { columnOrderOf, tokenOf } from '../dataset/columns/column-order';
import { mergedList, mergedRecord } from '../form/merged-list';
import type { TableView } from './table-view';
import type { ViewBody } from './view-endpoints';
import type { TableViewKind } from './view-list-paths';

interface ViewAndTable {
  /** Null for a new view. */
  view: TableView | null;
  table: CustomTable;
}

/** The fields in the settings of a view. */
export interface OpenedFields {
  /** The table when the dialog was opened. */
  table: CustomTable;
  /** The fields when the person saved. */
  fields: FieldList;
  fieldsOverNewest: FieldsOverNewest;
}

/** What the settings of a saved view were opened with. */
export interface OpenedViewSettings<Kind extends TableViewKind = TableViewKind> extends OpenedFields {
  view: TableView<Kind>;
}

const TOKEN_LISTS = ['board_title_picks', 'calendar_title_picks', 'column_order', 'hidden_columns'] as const;

/** Whether this request replaces a list that others may have changed. */
export const replacesLists = (body: ViewBody): boolean =>
  ['table', 'field_layout', ...TOKEN_LISTS].some((key) => key in body);

/**
 * Lays the changes of the dialog over the newest view and table. Settings that use a field which others have deleted are
 * left out. A new field is named by its position in the list, and others may have added fields before it.
 */
export function viewBodyOver(
  body: ViewBody,
  { fields, fieldsOverNewest, ...opened }: OpenedFields & ViewAndTable,
  newest: ViewAndTable,
): ViewBody {
  const list = fieldsOverNewest.over(fields, newest.table);
  const placeOver = (place: number) => list.order.indexOf(fields.order[place]!);
  const savedIds = new Set(Object.values(list.drafts).map(({ id }) => id));
  const isKept = (token: string) => {
    const id = fieldIdOf(token);
    return id === null || savedIds.has(id);
  };
  const tokenOver = (token: string): string[] => {
    const place = newFieldPlaceOf(token);
    if (place === null) return isKept(token) ? [token] : [];
    const { id } = list.drafts[fields.order[place]!]!;
    return [id === undefined ? newFieldTokenOf(placeOver(place)) : fieldTokenOf(id)];
  };

  const [before, now] = [listsOf(opened), listsOf(newest)];
  const merged: Record<string, unknown> = { ...body };
  if (body.table) merged['table'] = fieldListPiece(list);
  for (const key of TOKEN_LISTS)
    if (body[key])
      merged[key] = mergedList(
        { before: before[key], changed: body[key].flatMap(tokenOver), newest: now[key] },
        String,
      ).filter(isKept);
  if (body.field_layout) {
    const changed = body.field_layout.flatMap((entry) =>
      tokenOver(entry.entry).map((token) => ({ ...entry, entry: token }) as FieldLayoutEntry),
    );
    const states = { before: before.field_layout, changed, newest: now.field_layout };
    merged['field_layout'] = mergedList(states, ({ entry }) => entry, mergedRecord);
  }
  for (const [key, value] of Object.entries(body)) {
    if (typeof value !== 'number') continue;
    if (key.endsWith('_field_index')) merged[key] = placeOver(value) < 0 ? null : placeOver(value);
    if (key.endsWith('_field_id')) merged[key] = savedIds.has(value) ? value : null;
  }
  return merged;
}

type ViewLists = Record<(typeof TOKEN_LISTS)[number], string[]> & { field_layout: FieldLayoutEntry[] };

const NO_LISTS: ViewLists = {
  board_title_picks: [],
  calendar_title_picks: [],
  column_order: [],
  hidden_columns: [],
  field_layout: [],
};

/** The lists of a view in the form in which the dialog sends them. */
function listsOf({ view, table }: ViewAndTable): ViewLists {
  if (!view) return NO_LISTS;
  const lists: Partial<Record<(typeof TOKEN_LISTS)[number], string[]>> = view;
  const layout = fieldLayoutCards(table, view.field_layout).map((card): FieldLayoutEntry => ({
    ...settingsAsSent(cardSettingsOf(card)),
    entry: card.entry,
    width: card.width,
    hidden: card.hidden,
  }));
  return {
    board_title_picks: lists.board_title_picks ?? [],
    calendar_title_picks: lists.calendar_title_picks ?? [],
    hidden_columns: lists.hidden_columns ?? [],
    column_order: columnOrderOf(table, { column_order: lists.column_order ?? [] }).map(tokenOf),
    field_layout: [...layout.filter(({ hidden }) => !hidden), ...layout.filter(({ hidden }) => hidden)],
  };
}
