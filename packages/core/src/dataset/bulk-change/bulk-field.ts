/*
 * Decides which fields can be changed for many rows at once, which modes each offers, and what
 * value the request carries. The `bulkEdit` trait of the field type selects the modes, and a field
 * with no modes or no edit access is left out. A chosen value is checked by `bulkValueIsReady` and
 * shaped by `bulkSentValue`. For adding and removing, both go through `listSent`, so the check
 * looks at the same list that would be sent.
 */
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import { fieldTypeTraits, type FieldTypeTraits } from '../../custom-table/field/field-type-traits';
import { fieldIsFilled } from '../../custom-table/field/filled-value';
import { relationSentIds, relationValueOf } from '../../custom-table/field-input/relation-values';
import { fieldTokenOf } from '../../custom-table/field-layout/field-layout';
import { editsEntry } from '../../custom-table/table/field-access';
import type { DatasetView } from '../../table-view/table-view';
import type { GridColumn } from '../columns/grid-column';
import type { BulkMode, BulkSettings } from './bulk-change-endpoint';

/** A field that can be changed with 編輯欄位. */
export interface BulkField {
  field: CustomTableField;
  label: string;
  required: boolean;
}

/**
 * `clear` is never the first entry, so dropping it for a required field leaves the default mode as
 * it was.
 */
const MODES: Record<FieldTypeTraits['bulkEdit'], (isMultiple: boolean) => BulkMode[]> = {
  none: () => [],
  tick: () => ['replace'],
  value: () => ['replace', 'clear'],
  pick: (isMultiple) => (isMultiple ? ['replace', 'add', 'remove', 'clear'] : ['replace', 'clear']),
};

/** The first mode is the default. */
export const bulkModes = (field: CustomTableField, required: boolean): BulkMode[] =>
  MODES[fieldTypeTraits(field.type).bulkEdit](field.is_multiple).filter(
    (mode) => !(required && mode === 'clear'),
  );

/** Fields that the person may not change are left out, because the site would skip every row. */
export const bulkFields = (
  columns: readonly GridColumn[],
  view: Pick<DatasetView, 'field_words'>,
): BulkField[] =>
  columns.flatMap(({ field, label, required = false }) => {
    const isOffered =
      field && bulkModes(field, required).length > 0 && editsEntry(view.field_words, fieldTokenOf(field.id));
    return isOffered ? [{ field, label, required }] : [];
  });

/** An unticked check box is a value of its own. */
export const bulkStartingValue = ({ type }: Pick<CustomTableField, 'type'>): unknown =>
  fieldTypeTraits(type).bulkEdit === 'tick' ? false : null;

export function bulkValueIsReady(field: CustomTableField, mode: BulkMode, value: unknown): boolean {
  if (mode === 'clear') return true;
  // Adding or removing an empty list would do nothing, so at least one entry is needed.
  if (mode !== 'replace') return listSent(field, value).length > 0;
  return fieldTypeTraits(field.type).bulkEdit === 'tick'
    ? typeof value === 'boolean'
    : fieldIsFilled(field, value);
}

/** The value for the request. */
export function bulkSentValue(
  field: CustomTableField,
  mode: BulkMode,
  value: unknown,
): Pick<BulkSettings, 'value'> {
  // The key is absent rather than null, so spreading the result into the request body adds no
  // `value`.
  if (mode === 'clear') return {};
  return { value: mode === 'replace' ? value : listSent(field, value) };
}

function listSent(field: CustomTableField, value: unknown): unknown[] {
  if (fieldTypeTraits(field.type).inputKind(field) === 'relation') {
    return relationSentIds(relationValueOf(value));
  }
  if (Array.isArray(value)) return value;
  // Only null and undefined count as empty. A single 0 becomes `[0]` and is ready to send.
  return value === null || value === undefined ? [] : [value];
}
