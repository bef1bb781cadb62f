/*
 * Turns a table and one view's settings into the list of columns that the grid shows. The order
 * comes from columnOrderOf, and each entry's token then decides whether the view keeps it and
 * whether it is required.
 */
import { cardSettingsIn, fieldAffixesIn } from '../../custom-table/field-layout/row-layout';
import { showsTitle, titleNameOf } from '../../custom-table/table/builtin-names';
import type { CustomTable } from '../../custom-table/table/custom-table';
import { seesEntry } from '../../custom-table/table/field-access';
import type { DatasetView } from '../../table-view/table-view';
import { columnOrderOf, tokenOf } from './column-order';
import { OPEN_COLUMN, TITLE_COLUMN, type GridColumn } from './grid-column';

type ViewColumns = Pick<DatasetView, 'column_order' | 'hidden_columns' | 'field_layout' | 'field_words'>;

/** The columns of the grid in their order. */
export function gridColumns(table: CustomTable, view: ViewColumns): GridColumn[] {
  const settings = cardSettingsIn(table, view.field_layout);
  const affixes = fieldAffixesIn(table, view.field_layout);

  const columns = columnOrderOf(table, view).flatMap((entry): GridColumn[] => {
    const token = tokenOf(entry);
    if (view.hidden_columns.includes(token) || !seesEntry(view.field_words, token)) return [];
    // A token without settings also gives false.
    const required = settings.get(token)?.required === true;

    if (entry.kind === 'title') {
      if (!showsTitle(table)) return [];
      return [{ id: TITLE_COLUMN, kind: 'title', label: titleNameOf(table), field: null, required }];
    }
    const { field } = entry;
    if (field.is_hidden) return [];
    const affix = affixes.get(field.id);
    // The id becomes text, so field 12 gets "12", but the affixes are looked up by the unconverted
    // id.
    return [
      { id: String(field.id), kind: 'field', label: field.name, field, required, ...(affix && { affix }) },
    ];
  });
  // Added after the filtering, so the view's hidden columns and order do not affect it.
  return [{ id: OPEN_COLUMN, kind: 'open', label: '', field: null }, ...columns];
}
