import type { CustomTableField } from '../field/custom-table-field';
import { rollupTargetAmong, type RollupTarget } from '../field/rollup-target';
import type { FieldDraft, FieldPatch } from './field-draft';
import { offersCalculation } from './rollup-calculations';

/** The fields that are being edited, by client key. */
export interface FieldCards {
  order: readonly string[];
  drafts: Readonly<Record<string, FieldDraft>>;
}

/** The field that was just changed, and its draft from before the change. */
export interface ChangedCard {
  key: string;
  before: FieldDraft;
}

/** The settings that are reset when the field gets another type. */
export const ROLLUP_LEAVE_SETTINGS = {
  rollup_relation_field_id: null,
  rollup_relation_field_key: null,
  rollup_read_field: null,
  rollup_calculation: null,
} satisfies FieldPatch;

/** When the type is changed back to 彙總, the saved settings are restored. */
export const rollupEnterSettings = (saved: CustomTableField | null): FieldPatch =>
  saved?.type === 'rollup'
    ? {
        rollup_relation_field_id: saved.rollup_relation_field_id,
        rollup_relation_field_key: null,
        rollup_read_field: saved.rollup_read_field,
        rollup_calculation: saved.rollup_calculation,
      }
    : ROLLUP_LEAVE_SETTINGS;

/**
 * Clears the settings of a 彙總 if its 關聯欄位 was removed, or changed to another type, after the editor was opened. They
 * may be saved settings that were just restored.
 */
export function rollupAsStillReadable(
  draft: FieldDraft,
  now: Iterable<FieldDraft>,
  opened: Iterable<FieldDraft>,
): FieldDraft {
  const isRelationIn = (drafts: Iterable<FieldDraft>) =>
    [...drafts].some(({ id, type }) => type === 'relation' && id === draft.rollup_relation_field_id);
  const isLost = draft.type === 'rollup' && isRelationIn(opened) && !isRelationIn(now);
  return isLost ? { ...draft, ...ROLLUP_LEAVE_SETTINGS } : draft;
}

export const rollupDraftIncomplete = (draft: FieldDraft): boolean =>
  rollupRelationPicked(draft) === null || !draft.rollup_read_field || !draft.rollup_calculation;

/** The 關聯 field that a 彙總 uses, identified by its id, or by its client key if it is not saved yet. */
export type RollupRelationPick = { id: number; key: null } | { id: null; key: string };

export function rollupRelationPicked({
  rollup_relation_field_id: id,
  rollup_relation_field_key: key,
}: Pick<FieldDraft, 'rollup_relation_field_id' | 'rollup_relation_field_key'>): RollupRelationPick | null {
  if (id !== null) return { id, key: null };
  return key === null ? null : { id: null, key };
}

/** Another 關聯欄位 may link to another table, so the other two settings are reset. */
export const rollupRelationPatch = (pick: RollupRelationPick | null): FieldPatch => ({
  ...ROLLUP_LEAVE_SETTINGS,
  rollup_relation_field_id: pick?.id ?? null,
  rollup_relation_field_key: pick?.key ?? null,
});

/** The calculation is kept if the new 目標欄位 also supports it. */
export const rollupTargetPatch = (value: string, target: RollupTarget, draft: FieldDraft): FieldPatch => ({
  rollup_read_field: value,
  rollup_calculation: offersCalculation(target, draft.rollup_calculation) ? draft.rollup_calculation : null,
});

export const rollupCalculationPatch = (value: string | null): FieldPatch => ({ rollup_calculation: value });

export const rollupTargetOf = (
  { rollup_read_field: read }: Pick<FieldDraft, 'rollup_read_field'>,
  fields: readonly CustomTableField[],
): RollupTarget | null => rollupTargetAmong(fields, read);

const readsThrough = (draft: FieldDraft, { key, before }: ChangedCard) =>
  draft.type === 'rollup' &&
  (before.id === undefined
    ? draft.rollup_relation_field_key === key
    : draft.rollup_relation_field_id === before.id);

/**
 * Clears the settings of a 彙總 if its 關聯欄位 was removed or has another type now. `cards` is the list after the change.
 */
export const rollupPickAfterListChange = (
  draft: FieldDraft,
  cards: FieldCards,
  changed: ChangedCard,
): FieldDraft =>
  readsThrough(draft, changed) && cards.drafts[changed.key]?.type !== 'relation'
    ? { ...draft, ...ROLLUP_LEAVE_SETTINGS }
    : draft;

/** Clears the 目標欄位 and the calculation of a 彙總 if its 關聯欄位 now links to another table. */
export const rollupPickAfterTargetChange = (
  draft: FieldDraft,
  { drafts }: Pick<FieldCards, 'drafts'>,
  changed: ChangedCard,
): FieldDraft =>
  readsThrough(draft, changed) && drafts[changed.key]?.relation_table_id !== changed.before.relation_table_id
    ? { ...draft, rollup_read_field: null, rollup_calculation: null }
    : draft;

/** A 關聯 field that is created by the same request is identified by its position in the list. */
export function rollupPicksAsSent<Draft extends FieldDraft>(
  draft: Draft,
  order: readonly string[],
): Omit<Draft, 'rollup_relation_field_key'> & { rollup_relation_field_index?: number } {
  const { rollup_relation_field_key: key, ...sent } = draft;
  return key === null ? sent : { ...sent, rollup_relation_field_index: order.indexOf(key) };
}
