import type { CustomTableField, FieldOption } from '../field/custom-table-field';

/** The settings of a field that a person can change. `SETTING_CHANGED` compares each of them. */
export interface FieldSettings extends Pick<
  CustomTableField,
  | 'name'
  | 'type'
  | 'datetime_mode'
  | 'datetime_same_day'
  | 'datetime_min_time'
  | 'datetime_max_time'
  | 'options'
  | 'option_colors'
  | 'checkbox_style'
  | 'checkbox_true_text'
  | 'checkbox_false_text'
  | 'is_multiple'
  | 'is_hidden'
  | 'relation_table_id'
  | 'relation_pair'
  | 'relation_pair_name'
  | 'rollup_relation_field_id'
  | 'rollup_read_field'
  | 'rollup_calculation'
  | 'formula'
  | 'formula_result_type'
  | 'formula_list_of'
> {
  /** The client key of a 關聯 field that is not saved yet. It replaces `rollup_relation_field_id`. */
  rollup_relation_field_key: string | null;
}

/**
 * A field that is being edited. For a saved field it also has the other values from the site, because a save sends them
 * back.
 */
export interface FieldDraft extends FieldSettings {
  /** Missing if the field is not saved yet. */
  id?: number;
  sort_order: number;
}

export type FieldPatch = Partial<FieldSettings>;

/** The default settings of a new field. */
export const blankFieldDraft = (sortOrder: number): FieldDraft => ({
  name: '',
  type: 'string',
  datetime_mode: 'datetime',
  datetime_same_day: false,
  datetime_min_time: null,
  datetime_max_time: null,
  options: null,
  option_colors: null,
  checkbox_style: 'checkbox',
  checkbox_true_text: '是',
  checkbox_false_text: '否',
  is_multiple: false,
  is_hidden: false,
  sort_order: sortOrder,
  relation_table_id: null,
  relation_pair: false,
  relation_pair_name: null,
  rollup_relation_field_id: null,
  rollup_relation_field_key: null,
  rollup_read_field: null,
  rollup_calculation: null,
  formula: null,
  formula_result_type: null,
  formula_list_of: null,
});

/** A deep copy, because other components still show the saved field while it is edited. */
export function draftFromField(field: CustomTableField): FieldDraft {
  const { relation_pair_field_id: _pair, broken: _broken, ...kept } = field;
  return {
    ...kept,
    rollup_relation_field_key: null,
    options: kept.options?.map((option) => ({ ...option })) ?? null,
    option_colors: kept.option_colors && { ...kept.option_colors },
  };
}

/**
 * Converts a draft to a field, for components that show the input or the filter of a field. The id of an unsaved field
 * is 0.
 */
export const fieldFromDraft = (draft: FieldDraft, tableId: string): CustomTableField => ({
  ...draft,
  id: draft.id ?? 0,
  custom_table_id: tableId,
  relation_pair_field_id: null,
  broken: null,
});

type SettingKey = keyof FieldSettings;
type SavedSettings = Omit<FieldSettings, 'rollup_relation_field_key'> & Partial<FieldSettings>;

const plain = (one: unknown, other: unknown) => one !== other;
const nullable = (one: unknown, other: unknown) => (one ?? null) !== (other ?? null);

function optionsChanged(one: FieldSettings['options'] = null, other: FieldSettings['options'] = null) {
  const [options, saved] = [one ?? [], other ?? []] as const;
  const isSame = ({ id, name }: FieldOption, at: number) => saved[at]?.id === id && saved[at].name === name;
  return options.length !== saved.length || !options.every(isSame);
}

function colorsChanged(
  one: FieldSettings['option_colors'] = null,
  other: FieldSettings['option_colors'] = null,
) {
  const [colors, saved] = [Object.entries(one ?? {}), other ?? {}] as const;
  return colors.length !== Object.keys(saved).length || colors.some(([id, color]) => saved[id] !== color);
}

/** Compares each setting separately, so that the order of keys or a missing setting does not count as a change. */
const SETTING_CHANGED: {
  [Key in SettingKey]: (draft: FieldSettings[Key], saved: FieldSettings[Key] | undefined) => boolean;
} = {
  name: plain,
  type: plain,
  datetime_mode: plain,
  datetime_same_day: plain,
  datetime_min_time: plain,
  datetime_max_time: plain,
  options: optionsChanged,
  option_colors: colorsChanged,
  checkbox_style: plain,
  checkbox_true_text: plain,
  checkbox_false_text: plain,
  is_multiple: plain,
  is_hidden: plain,
  relation_table_id: nullable,
  relation_pair: plain,
  relation_pair_name: plain,
  rollup_relation_field_id: nullable,
  rollup_relation_field_key: nullable,
  rollup_read_field: nullable,
  rollup_calculation: nullable,
  formula: nullable,
  formula_result_type: nullable,
  formula_list_of: nullable,
};

const FIELD_SETTING_KEYS = Object.keys(SETTING_CHANGED) as SettingKey[];

export const isDraftChanged = (draft: FieldSettings, saved: SavedSettings): boolean =>
  FIELD_SETTING_KEYS.some((key) => {
    const isChanged = SETTING_CHANGED[key] as (one: unknown, other: unknown) => boolean;
    return isChanged(draft[key], saved[key]);
  });

/** The saved settings, for the button 還原設定. */
export function restoredSettings(saved: CustomTableField): FieldSettings {
  const draft = draftFromField(saved);
  return Object.fromEntries(FIELD_SETTING_KEYS.map((key) => [key, draft[key]])) as unknown as FieldSettings;
}
