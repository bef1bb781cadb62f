import {
  customTableFieldShape,
  type CustomTableField,
} from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import * as v from 'valibot';
import type { SiteTables } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';

declare module '../../kit/feature' {
  interface SiteRows {
    customTables: StoredTable;
    /** The last id that a field got, so that none is ever used twice. */
    customFieldIds: { id: 'last'; value: number };
  }
}

type OwnSettings = Pick<CustomTable, 'title_hidden' | 'content_hidden' | 'title_label' | 'content_label'>;

export interface StoredTable extends Belonging, OwnSettings {
  id: string;
  name: string;
  /**
   * In the order in which they are shown. `sort_order` is calculated for each response, whatever is stored. So is
   * `broken`, except for a 公式.
   */
  fields: CustomTableField[];
  fields_above_content?: number;
}

export type NewField = { type: CustomTableFieldType; name: string } & Partial<CustomTableField>;

export function newFieldId({ tables }: Site): number {
  const value = (tables.customFieldIds.get('last')?.value ?? 0) + 1;
  tables.customFieldIds.put({ id: 'last', value });
  return value;
}

/** Fills in the defaults of the settings that are not given, and an id if there is none. */
export const completeField = (site: Site, tableId: string, field: NewField): CustomTableField =>
  v.parse(customTableFieldShape, { id: newFieldId(site), ...field, custom_table_id: tableId });

export function patchField(site: Site, tableId: string, fieldId: number, change: Partial<CustomTableField>) {
  const { fields } = site.tables.customTables.get(tableId)!;
  site.tables.customTables.patch(tableId, {
    fields: fields.map((field) => (field.id === fieldId ? { ...field, ...change } : field)),
  });
}

export const allFields = (tables: SiteTables): CustomTableField[] =>
  tables.customTables.all().flatMap(({ fields }) => fields);

export const enabledFieldsOf = (table: StoredTable) => table.fields.filter((field) => !field.is_hidden);

/** For a field of a Field Pair: the field of the linked table that shows the same links. */
export function pairedFieldOf(tables: SiteTables, field: CustomTableField): CustomTableField | undefined {
  if (field.type !== 'relation' || field.relation_pair_field_id === null) return undefined;
  return tables.customTables
    .get(field.relation_table_id ?? '')
    ?.fields.find(({ id }) => id === field.relation_pair_field_id);
}
