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

/** The fields in which the values of a history record are shown. */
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

/** The parts that a restore changed. Null for a part that the response does not have. */
export function restoredPartsOf(answer: RestoreAnswer): { row: CustomDataRow | null; body: BodyDoc | null } {
  const row = v.safeParse(customDataRowShape, answer['row']);
  const body = answer['body'];
  return { row: row.success ? row.output : null, body: isJsonNode(body) ? body : null };
}

const bodyShape = v.custom<BodyDoc>(isJsonNode);

const rowRecordShape = v.looseObject({
  /** The title and the body are null if the person may not see them. */
  content: v.looseObject({
    title: v.nullable(v.string()),
    content: v.nullable(bodyShape),
    values: fieldValuesShape,
  }),
  /** The values in the same form as in a row, with the names of people and linked rows. */
  readable_values: fieldValuesShape,
  /** How many values belong to fields that the table no longer has. */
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

/**
 * Says what a restore would not change: fields that the person may not edit, and a body that is not on the screen,
 * because only its editor can replace it. Null if everything is restored.
 */
export function notRestoredNote(
  { locked_fields: names }: WholeHistoryRecord,
  showsBody: boolean,
): string | null {
  const lines = [
    v.is(lockedFieldsShape, names) &&
      names.length > 0 &&
      `你不能編輯這些欄位，所以它們不會還原：${names.join('、')}`,
    !showsBody && '這裡沒有顯示內容，所以內容不會還原。',
  ];
  return lines.filter(Boolean).join('\n') || null;
}
