import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { fieldTypeTraits, isKnownFieldType } from '../field/field-type-traits';
import { listValueOf } from '../field-input/typed-values';
import type { FieldDraft, FieldPatch } from './field-draft';
import { FORMULA_LEAVE_SETTINGS, formulaDraftIncomplete, formulaEnterSettings } from './formula-settings';
import { RELATION_LEAVE_SETTINGS, relationDraftIncomplete, relationEnterSettings } from './relation-settings';
import { ROLLUP_LEAVE_SETTINGS, rollupDraftIncomplete, rollupEnterSettings } from './rollup-settings';

/** The groups of settings that a field can have. `multiple` is 單多選. */
export type SettingsKind =
  | 'multiple'
  | 'options'
  | 'checkbox'
  | 'datetime'
  | 'relation'
  | 'rollup'
  | 'formula';

interface FieldTypeChange {
  settings: readonly SettingsKind[];
  /** The settings that a field gets when it is changed to this type. */
  enter?: (saved: CustomTableField | null, draft: FieldDraft) => FieldPatch;
  /** The settings that are reset when it is changed to another type. */
  leave?: FieldPatch;
  /** Whether a required setting is missing, so that the field cannot be saved. */
  incomplete?: (draft: FieldDraft, saved: CustomTableField | null) => boolean;
}

const WITHOUT_SETTINGS: FieldTypeChange = { settings: [] };

const FIELD_TYPE_CHANGES: Record<CustomTableFieldType, FieldTypeChange> = {
  string: WITHOUT_SETTINGS,
  number: WITHOUT_SETTINGS,
  url: WITHOUT_SETTINGS,
  email: WITHOUT_SETTINGS,
  phone: WITHOUT_SETTINGS,
  user: WITHOUT_SETTINGS,
  picture: WITHOUT_SETTINGS,
  select: {
    settings: ['options'],
    enter: (_, { options }) => (options ? {} : { options: [] }),
    leave: { options: null, option_colors: null },
  },
  checkbox: { settings: ['checkbox'] },
  datetime: { settings: ['datetime'] },
  relation: {
    settings: ['relation'],
    enter: relationEnterSettings,
    leave: RELATION_LEAVE_SETTINGS,
    incomplete: relationDraftIncomplete,
  },
  created_at: WITHOUT_SETTINGS,
  updated_at: WITHOUT_SETTINGS,
  created_by: WITHOUT_SETTINGS,
  row_id: WITHOUT_SETTINGS,
  rollup: {
    settings: ['rollup'],
    enter: rollupEnterSettings,
    leave: ROLLUP_LEAVE_SETTINGS,
    incomplete: rollupDraftIncomplete,
  },
  formula: {
    settings: ['formula'],
    enter: formulaEnterSettings,
    leave: FORMULA_LEAVE_SETTINGS,
    incomplete: formulaDraftIncomplete,
  },
};

const changesOf = (type: string) => (isKnownFieldType(type) ? FIELD_TYPE_CHANGES[type] : WITHOUT_SETTINGS);

export const settingsKindsOf = (type: string): SettingsKind[] => [
  ...(fieldTypeTraits(type).allowsMultiple ? (['multiple'] as const) : []),
  ...changesOf(type).settings,
];

export function retypedDraft(
  draft: FieldDraft,
  type: CustomTableFieldType,
  saved: CustomTableField | null,
): FieldDraft {
  const left = { ...draft, ...changesOf(draft.type).leave, type };
  return { ...left, ...changesOf(type).enter?.(saved, left) };
}

export const isDraftIncomplete = (draft: FieldDraft, saved: CustomTableField | null): boolean =>
  changesOf(draft.type).incomplete?.(draft, saved) ?? false;

/**
 * Whether the field holds several values. `is_multiple` alone is not enough, because it stays set on a type without
 * 單多選, in case the old type is picked again.
 */
export const holdsMany = ({ type, is_multiple: isMultiple }: Pick<FieldDraft, 'type' | 'is_multiple'>) =>
  isMultiple && (!isKnownFieldType(type) || fieldTypeTraits(type).allowsMultiple);

/**
 * Converts a value that a view stores for the field to a single value or a list, because 單多選 may have been changed
 * since.
 */
export function valueInShapeOf(field: Pick<FieldDraft, 'type' | 'is_multiple'>, value: unknown): unknown {
  const entries = listValueOf(value);
  if (holdsMany(field)) return entries.length > 0 ? entries : null;
  return (Array.isArray(value) ? entries[0] : value) ?? null;
}
