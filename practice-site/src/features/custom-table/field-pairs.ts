import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { Site } from '../../kit/site';
import { completeField, patchField } from './stored-table';

/** Adds a field to the linked table that shows the links of this 關聯 field from the other side. */
export function addPairedField(site: Site, tableId: string, field: CustomTableField): void {
  const target = site.tables.customTables.get(field.relation_table_id ?? '');
  if (!target) return;
  const twin = completeField(site, target.id, {
    type: 'relation',
    name: field.relation_pair_name?.trim() || site.tables.customTables.get(tableId)!.name,
    is_multiple: true,
    relation_table_id: tableId,
    relation_pair: true,
    relation_pair_name: field.name,
    relation_pair_field_id: field.id,
  });
  site.tables.customTables.patch(target.id, {
    fields: [...site.tables.customTables.get(target.id)!.fields, twin],
  });
  patchField(site, tableId, field.id, { relation_pair_field_id: twin.id });
}
