/*
 * Lets a person choose whether a field holds one value or many, and reports the choice as a patch
 * of `is_multiple`.
 */
import { FIELD_SETTINGS_WORDS } from '@velmora/core/custom-table/field-editor/field-settings-words';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';

const { multiple, oneValue, manyValues } = FIELD_SETTINGS_WORDS;

/**
 * The strings exist only for the select: 'many' is turned into true and 'one' into false on the
 * way to the draft.
 */
const CHOICES = [
  { value: 'one', label: oneValue },
  { value: 'many', label: manyValues },
];

export function FieldMultipleSetting({ draft, readonly, onChange }: SettingsPanelProps) {
  return (
    <FieldSettingRow title={multiple}>
      <SelectGroup
        aria-label={multiple}
        value={draft.is_multiple ? 'many' : 'one'}
        options={CHOICES}
        disabled={readonly}
        onChange={(picked) => onChange({ is_multiple: picked === 'many' })}
        className={SETTING_SELECT_CLASS}
      />
    </FieldSettingRow>
  );
}
