import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldAffix } from '../../custom-table/field-layout/field-affix';
import {
  fieldTokenOf,
  type FieldLayoutToken,
  type FieldWidth,
} from '../../custom-table/field-layout/field-layout';
import {
  fieldAffixesIn,
  fieldWidthsIn,
  layoutShowsBody,
  rowLayoutOf,
  type RowLayoutEntry,
} from '../../custom-table/field-layout/row-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';
import { editsEntry, seesEntry } from '../../custom-table/table/field-access';
import { enabledFields } from '../../custom-table/table/table-fields';
import type { TableView } from '../../table-view/table-view';
import type { BoxRow, FieldValues } from './custom-data-row';

type Access = Pick<BoxRow, 'field_access' | 'read_only'>;

/**
 * The row with the permissions that the person has in this view. A saved row has its own permissions. For a new row,
 * those of the view are used.
 */
export function readerRowOf<Row extends BoxRow>(
  row: Row,
  view: Pick<TableView, 'field_words' | 'option_words'> | null,
): Row {
  const fieldAccess = row.field_access ?? view?.field_words;
  const optionAccess = row.option_access ?? view?.option_words;
  return {
    ...row,
    ...(fieldAccess && { field_access: fieldAccess }),
    ...(optionAccess && { option_access: optionAccess }),
  };
}

/** Whether the person may change anything in the row. Always false offline. */
export const mayEditRow = ({ read_only, field_access }: Access): boolean =>
  !read_only && (!field_access || Object.values(field_access).includes('edit'));

/** The row without permission to change it. All rows are like this offline. */
export const rowForReading = <Row extends BoxRow>(row: Row): Row => ({
  ...row,
  read_only: true,
  can_trash: false,
  can_delete_forever: false,
});

export const editsCard = (readerRow: Access, token: FieldLayoutToken): boolean =>
  !readerRow.read_only && editsEntry(readerRow.field_access, token);

export const bodyEditable = (readerRow: Access): boolean => editsCard(readerRow, 'content');

export interface RowModalLayout {
  /** In the order in which they are shown. */
  layout: RowLayoutEntry[];
  bodyShown: boolean;
  fieldWidths: ReadonlyMap<number, FieldWidth>;
  fieldAffixes: ReadonlyMap<number, FieldAffix>;
}

export function rowModalLayout({
  table,
  fieldLayout,
  row,
}: {
  table: CustomTable;
  fieldLayout: TableView['field_layout'];
  row: Pick<BoxRow, 'field_access'>;
}): RowModalLayout {
  const layout = rowLayoutOf(table, fieldLayout).filter((entry) =>
    seesEntry(row.field_access, tokenOf(entry)),
  );
  return {
    layout,
    bodyShown: layoutShowsBody(layout),
    fieldWidths: fieldWidthsIn(table, fieldLayout),
    fieldAffixes: fieldAffixesIn(table, fieldLayout),
  };
}

/** The fields whose values the person may see. */
export const visibleFieldsOf = (
  table: Pick<CustomTable, 'fields'>,
  { field_access }: Pick<BoxRow, 'field_access'>,
): CustomTableField[] => enabledFields(table).filter(({ id }) => seesEntry(field_access, fieldTokenOf(id)));

/** The values to show: those of the row, replaced by unsaved edits. */
export const shownFieldValues = (
  { field_values }: Pick<BoxRow, 'field_values'>,
  visibleFields: readonly CustomTableField[],
  pending: FieldValues,
): FieldValues =>
  Object.fromEntries(
    visibleFields.map(({ id }) => [id, Object.hasOwn(pending, id) ? pending[id] : field_values[id]]),
  );

export const bodyIsRequired = (layout: readonly RowLayoutEntry[]): boolean =>
  layout.some(({ kind, settings }) => kind === 'body' && settings?.required === true);

/** The token that identifies a field in permissions and in lists of required fields. */
export function tokenOf(entry: RowLayoutEntry): FieldLayoutToken {
  if (entry.kind === 'field') return fieldTokenOf(entry.field.id);
  return entry.kind === 'title' ? 'title' : 'content';
}
