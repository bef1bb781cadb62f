import * as v from 'valibot';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldAffix } from '../../custom-table/field-layout/field-affix';
import type { FieldWidth } from '../../custom-table/field-layout/field-layout';
import type { RowModalCell } from '../../custom-table/field-layout/row-layout';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import type { RestoreAnswer, WholeHistoryRecord } from '../../history/history-record';
import {
  customDataRowShape,
  fieldValuesShape,
  type CustomDataRow,
  type FieldValues,
} from '../row/custom-data-row';
import { ROWS_PATH } from '../row/row-endpoints';

export const rowHistoryBasePath = (rowId: string): string => `${ROWS_PATH}/${encodeURIComponent(rowId)}`;

/** The cells in which a record draws its values. */
export const rowHistoryCells = (
  visibleFields: readonly CustomTableField[],
  widths: ReadonlyMap<number, FieldWidth>,
  affixes: ReadonlyMap<number, FieldAffix>,
): RowModalCell[] =>
  visibleFields.map((field) => ({
    field,
    width: widths.get(field.id) ?? 'third',
    affix: affixes.get(field.id) ?? null,
    required: false,
    flagged: false,
    readonly: true,
    editableOptions: null,
  }));

/** What a restore put back, as far as the response holds it. */
export function restoredPartsOf(answer: RestoreAnswer): { row: CustomDataRow | null; body: BodyDoc | null } {
  const row = v.safeParse(customDataRowShape, answer['row']);
  const body = answer['body'];
  return { row: row.success ? row.output : null, body: isJsonNode(body) ? body : null };
}

const bodyShape = v.custom<BodyDoc>(isJsonNode);

const rowRecordShape = v.looseObject({
  /** The reader may not see a title or a body that is null. */
  content: v.looseObject({
    title: v.nullable(v.string()),
    content: v.nullable(bodyShape),
    values: fieldValuesShape,
  }),
  /** The values in the form in which a row's response has them, with the names of people and linked rows. */
  readable_values: fieldValuesShape,
  /** How many of the values belong to fields that the table no longer has. */
  gone_fields: v.number(),
});
export type RowHistoryRecord = WholeHistoryRecord & v.InferOutput<typeof rowRecordShape>;

export const isRowHistoryRecord = (record: WholeHistoryRecord): record is RowHistoryRecord =>
  v.is(rowRecordShape, record);

export const rowHistoryValues = ({ content, readable_values }: RowHistoryRecord): FieldValues => ({
  ...content.values,
  ...readable_values,
});

export const goneFieldsLine = (count: number): string => `另有 ${count} 個值沒有顯示，因為欄位已經移除。`;

const lockedFieldsShape = v.array(v.string());

/** What a restore leaves as it stands, because the reader may not change it. Null when it puts everything back. */
export function lockedFieldsNote({ locked_fields: names }: WholeHistoryRecord): string | null {
  return v.is(lockedFieldsShape, names) && names.length > 0
    ? `你不能編輯這些欄位，所以它們不會還原：${names.join('、')}`
    : null;
}
