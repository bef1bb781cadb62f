import * as v from 'valibot';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { FieldAffix } from '../../custom-table/field-layout/field-affix';
import type { FieldWidth } from '../../custom-table/field-layout/field-layout';
import type { RowModalCell } from '../../custom-table/field-layout/row-layout';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import type { RestoreAnswer } from '../../history/history-record';
import type { HistoryQuery } from '../../history/history-requests';
import { customDataRowShape, type CustomDataRow } from '../row/custom-data-row';
import { viewKeysOf, type ViewRef } from '../../table-view/view-ref';
import { ROWS_PATH } from '../row/row-endpoints';

export const rowHistoryBasePath = (rowId: string): string => `${ROWS_PATH}/${encodeURIComponent(rowId)}`;

/** Names the view that the row is open in, on every request of its 版本紀錄. */
export const rowHistoryQuery = (through: ViewRef | null): HistoryQuery => ({ ...viewKeysOf(through) });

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
