import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { TICKED_KEY } from '@velmora/core/custom-table/row-grouping/group-token';
import { groupKindOf } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import { invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { fieldValueKind, itemsOf } from '../field-values';
import type { StoredRow } from '../stored-row';

export interface RowGroup {
  /** A choice's id, a person's id, the ticked key, or null for the Empty Group. */
  key: string | null;
  rows: StoredRow[];
}

/** The field that the rows are grouped by. Throws a 422 for one that forms no groups. */
export function groupFieldOf(fields: CustomTableField[], fieldId: string): CustomTableField {
  const field = fields.find(({ id }) => String(id) === fieldId);
  if (!field || !groupKindOf(field)) throw invalid({ group_field: ['不能用這個欄位分組。'] });
  return field;
}

/**
 * Returns the groups in the Group Order, with the Empty Group last. A choice has a group even without rows, but a
 * person does not.
 */
export function groupRows(
  site: Site,
  rows: StoredRow[],
  field: CustomTableField,
  direction: SortDirection,
): RowGroup[] {
  const kind = groupKindOf(field);
  const byKey = new Map<string | null, StoredRow[]>();
  if (kind === 'option') for (const { id } of field.options ?? []) byKey.set(id, []);
  if (kind === 'tick') byKey.set(TICKED_KEY, []);

  const empty: StoredRow[] = [];
  for (const row of rows) {
    const [first] = itemsOf(row, field);
    const key = kind === 'tick' ? (first ? TICKED_KEY : null) : ((first as string | undefined) ?? null);
    // A row whose choice was deleted is in the Empty Group.
    if (key === null || (kind === 'option' && !byKey.has(key))) {
      empty.push(row);
    } else {
      if (!byKey.has(key)) byKey.set(key, []);
      byKey.get(key)!.push(row);
    }
  }

  const groups = [...byKey].map(([key, held]) => ({ key, rows: held }));
  const { wordsOf } = fieldValueKind(field.type);
  if (kind === 'person')
    groups.sort((one, other) =>
      wordsOf!(one.key, field, site).localeCompare(wordsOf!(other.key, field, site), 'zh-TW'),
    );
  if (direction === 'desc') groups.reverse();
  const last = { key: null, rows: empty };
  // The Empty Group comes last, whatever the order. Only that of a 核取方塊, which is called 未勾選, is sorted like any other
  // group.
  return kind === 'tick' && direction === 'desc' ? [last, ...groups] : [...groups, last];
}
