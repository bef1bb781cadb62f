import { fieldIdOf } from '../field-layout/field-layout';
import type { TableCatalog } from '../table/table-catalog';
import type { CustomTableField } from './custom-table-field';

/** What a 彙總 field reads from the linked rows: their 標題, or one of their fields. */
export type RollupTarget = 'title' | CustomTableField;

/** Null until the tables are read, and if one of the fields or tables is deleted or the person may not see it. */
export function rollupTarget(
  field: Pick<CustomTableField, 'custom_table_id' | 'rollup_relation_field_id' | 'rollup_read_field'>,
  catalog: TableCatalog,
): RollupTarget | null {
  const relation = catalog
    .fieldsOf(field.custom_table_id)
    ?.find(({ id }) => id === field.rollup_relation_field_id);
  const fields = relation ? catalog.fieldsOf(relation.relation_table_id) : null;
  return fields && rollupTargetAmong(fields, field.rollup_read_field);
}

/** `read` is `title`, or `field:` and the id of the field. */
export function rollupTargetAmong(
  fields: readonly CustomTableField[],
  read: string | null,
): RollupTarget | null {
  if (read === 'title') return 'title';
  return fields.find(({ id }) => read !== null && id === fieldIdOf(read)) ?? null;
}
