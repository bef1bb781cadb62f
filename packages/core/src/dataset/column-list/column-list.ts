import { DIVIDER_KEY } from '../../custom-table/field-layout/divider-key';
import { fieldIdOf } from '../../custom-table/field-layout/field-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';
import { movedItems } from '../../drag/drag-list';
import type { DatasetView } from '../../table-view/table-view';
import type { ViewBody } from '../../table-view/view-endpoints';
import { columnOrderAfterMove, columnOrderOf, tokenOf, type ColumnDrop } from '../columns/column-order';

/** The columns in the settings of a view. */
export interface ColumnListState {
  /** The tokens `title` and `field:{id}`, including those of hidden columns. */
  order: readonly string[];
  hidden: ReadonlySet<string>;
}

/** A field that is being edited in the same dialog. A new one has no id yet. */
export interface ColumnListField {
  id?: number | undefined;
  name: string;
  is_hidden?: boolean | null | undefined;
}

/** The fields and names that are being edited in the same dialog. */
export interface ColumnListFields<Field extends ColumnListField = ColumnListField> {
  drafts: readonly Field[];
  /** `field:{id}`, or a temporary key for a field that is not saved. */
  keyOf(field: Field): string;
  /** The token of the field in the save request. */
  sentTokenOf(field: Field): string;
  titleHidden: boolean;
  builtinNames: { title: string };
}

export interface ColumnCard {
  kind: 'card';
  key: string;
  name: string;
  hidden: boolean;
  builtin: 'title' | null;
  field: ColumnListField | null;
}

export type ColumnListItem = ColumnCard | { kind: 'divider'; key: typeof DIVIDER_KEY };

/** For a view that is not saved yet, these are the default columns. */
export const openedColumnList = (
  view: Pick<DatasetView, 'column_order' | 'hidden_columns'> | null,
  table: Pick<CustomTable, 'fields'>,
): ColumnListState => ({
  order: columnOrderOf(table, view ?? { column_order: [] }).map(tokenOf),
  hidden: new Set(view?.hidden_columns),
});

/** Null if the column cannot be shown, because its field is deleted or disabled, or the table has no 標題. */
export function cardOf(
  key: string,
  hidden: ReadonlySet<string>,
  fields: ColumnListFields,
): ColumnCard | null {
  const card = { kind: 'card', key, hidden: hidden.has(key) } as const;
  if (key === 'title') {
    return fields.titleHidden
      ? null
      : { ...card, name: fields.builtinNames.title, builtin: 'title', field: null };
  }
  const field = fields.drafts.find((each) => !each.is_hidden && fields.keyOf(each) === key);
  return field ? { ...card, name: field.name, builtin: null, field } : null;
}

/** The shown columns, a divider, and the hidden columns. */
export function columnListItems(state: ColumnListState, fields: ColumnListFields): ColumnListItem[] {
  const added = fields.drafts.filter(({ id }) => id === undefined).map(fields.keyOf);
  const cards = [...state.order, ...added].flatMap((key) => cardOf(key, state.hidden, fields) ?? []);
  return [
    ...cards.filter(({ hidden }) => !hidden),
    { kind: 'divider', key: DIVIDER_KEY },
    ...cards.filter(({ hidden }) => hidden),
  ];
}

export const isSavedColumn = (key: string): boolean => key === 'title' || fieldIdOf(key) !== null;

/** The saved column before or after which a moved column is placed. */
function dropAmong(shown: readonly string[], moved: string): ColumnDrop | null {
  const at = shown.indexOf(moved);
  const before = shown.slice(at + 1).find(isSavedColumn);
  if (before) return { before };
  const after = shown.slice(0, at).findLast(isSavedColumn);
  return after ? { after } : null;
}

/**
 * `from` and `to` count the items on the screen. Returns null if nothing changes. A column that is dropped among the
 * hidden ones keeps its place in the order, and has it again when it is shown.
 */
export function columnListAfterMove(
  state: ColumnListState,
  fields: ColumnListFields,
  openedTable: Pick<CustomTable, 'fields'>,
  from: number,
  to: number,
): ColumnListState | null {
  const keys = columnListItems(state, fields).map(({ key }) => key);
  const moved = keys[from];
  const next = movedItems(keys, from, to);
  if (moved === undefined || !isSavedColumn(moved) || !next) return null;

  const shown = next.slice(0, next.indexOf(DIVIDER_KEY));
  const isShown = shown.includes(moved);
  const drop = isShown ? dropAmong(shown, moved) : null;
  const order = drop && columnOrderAfterMove(openedTable, { column_order: state.order }, moved, drop);
  return columnListWithHidden({ ...state, order: order ?? state.order }, moved, !isShown);
}

export function columnListWithHidden(
  state: ColumnListState,
  key: string,
  isHidden: boolean,
): ColumnListState {
  const hidden = new Set(state.hidden);
  if (isHidden) hidden.add(key);
  else hidden.delete(key);
  return { ...state, hidden };
}

/** The changes of the column list for the save request. */
export function columnListPiece(
  opened: ColumnListState,
  now: ColumnListState,
  fields: ColumnListFields,
): Pick<ViewBody, 'column_order' | 'hidden_columns'> {
  const hiddenOf = ({ hidden }: ColumnListState) =>
    columnListItems({ order: now.order, hidden }, fields).flatMap((item) => {
      if (item.kind === 'divider' || !item.hidden) return [];
      return [item.field ? fields.sentTokenOf(item.field) : item.key];
    });
  // The site refuses a column whose field is deleted by the same save.
  const isKept = (token: string) =>
    token === 'title' || fields.drafts.some((field) => fields.keyOf(field) === token);
  const hidden = hiddenOf(now);
  return {
    ...(!isSameList(now.order, opened.order) && { column_order: now.order.filter(isKept) }),
    ...(!isSameList(hidden, hiddenOf(opened)) && { hidden_columns: hidden }),
  };
}

const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((token, place) => token === other[place]);
