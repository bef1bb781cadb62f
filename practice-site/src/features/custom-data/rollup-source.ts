import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { rollupTargetAmong, type RollupTarget } from '@velmora/core/custom-table/field/rollup-target';
import type { SiteTables } from '../../kit/feature';
import { itemsOf } from './field-values';
import { linkedRows, type StoredRow } from './stored-row';

/** The rows that a 彙總 field reads, and what it reads of them. Null if one of the fields that this needs is gone. */
export function rollupSource(
  tables: SiteTables,
  row: StoredRow,
  { rollup_relation_field_id: relationId, rollup_read_field: read }: Partial<CustomTableField>,
): { linked: StoredRow[]; target: RollupTarget } | null {
  const relation = tables.customTables.get(row.tableId)!.fields.find(({ id }) => id === relationId);
  const table = tables.customTables.get(relation?.relation_table_id ?? '');
  const target = table && rollupTargetAmong(table.fields, read ?? null);
  return relation && target ? { linked: linkedRows(tables, itemsOf(row, relation)), target } : null;
}
