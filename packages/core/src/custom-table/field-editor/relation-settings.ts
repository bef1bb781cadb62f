import type { CustomTableField } from '../field/custom-table-field';
import type { FieldDraft, FieldPatch } from './field-draft';

export const PAIR_NAME_MAX = 100;

export const RELATION_LEAVE_SETTINGS = {
  relation_table_id: null,
  relation_pair: false,
  relation_pair_name: null,
} satisfies FieldPatch;

/** A type that is changed away and back starts again from what is saved. */
export const relationEnterSettings = (saved: CustomTableField | null): FieldPatch =>
  saved?.type === 'relation'
    ? {
        relation_table_id: saved.relation_table_id,
        relation_pair: saved.relation_pair,
        relation_pair_name: saved.relation_pair_name,
      }
    : RELATION_LEAVE_SETTINGS;

export const relationDraftIncomplete = ({ relation_table_id: target }: FieldDraft): boolean => !target;

/** Another table may not let the reader pair the field, so the switch starts again. */
export const relationTargetPatch = (tableId: string | null): FieldPatch => ({
  ...RELATION_LEAVE_SETTINGS,
  relation_table_id: tableId,
});

/** The paired field keeps the name that it has, and else starts with that of the table whose rows it shows. */
export function relationPairPatch(
  isOn: boolean,
  { saved, thisTable }: { saved: CustomTableField | null; thisTable: { name: string } },
): FieldPatch {
  const savedName = saved?.relation_pair_name ?? null;
  return { relation_pair: isOn, relation_pair_name: isOn ? (savedName ?? thisTable.name) : savedName };
}
