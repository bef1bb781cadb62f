import type { CustomTableField } from '../field/custom-table-field';
import type { FieldDraft, FieldPatch } from './field-draft';

export const PAIR_NAME_MAX = 100;

/** The settings that are reset when the field gets another type. */
export const RELATION_LEAVE_SETTINGS = {
  relation_table_id: null,
  relation_pair: false,
  relation_pair_name: null,
} satisfies FieldPatch;

/** When the type is changed back to 關聯, the saved settings are restored. */
export const relationEnterSettings = (saved: CustomTableField | null): FieldPatch =>
  saved?.type === 'relation'
    ? {
        relation_table_id: saved.relation_table_id,
        relation_pair: saved.relation_pair,
        relation_pair_name: saved.relation_pair_name,
      }
    : RELATION_LEAVE_SETTINGS;

export const relationDraftIncomplete = ({ relation_table_id: target }: FieldDraft): boolean => !target;

/**
 * Changing the linked table resets the other settings, because the person may not be allowed to add a field to the new
 * table.
 */
export const relationTargetPatch = (tableId: string | null): FieldPatch => ({
  ...RELATION_LEAVE_SETTINGS,
  relation_table_id: tableId,
});

/** The field in the linked table keeps its name. A new one gets the name of this table. */
export function relationPairPatch(
  isOn: boolean,
  { saved, thisTable }: { saved: CustomTableField | null; thisTable: { name: string } },
): FieldPatch {
  const savedName = saved?.relation_pair_name ?? null;
  return { relation_pair: isOn, relation_pair_name: isOn ? (savedName ?? thisTable.name) : savedName };
}
