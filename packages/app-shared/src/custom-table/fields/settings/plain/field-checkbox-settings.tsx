/*
 * Edits how a checkbox field looks: its style and, for the 'toggle' style, the words for its two
 * states. The controls show the values of `draft`, and each change leaves as a patch with a single
 * key through `onChange`. Picking another style patches only `checkbox_style`, so the patch itself
 * does not clear the words.
 */
import {
  CHECKBOX_STYLES,
  FIELD_SETTINGS_WORDS,
  SWITCH_WORDS,
  SWITCH_WORDS_MAX,
} from '@velmora/core/custom-table/field-editor/field-settings-words';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';

const { checkboxStyle, switchWords } = FIELD_SETTINGS_WORDS;

export function FieldCheckboxSettings({ draft, readonly, onChange }: SettingsPanelProps) {
  return (
    <>
      <FieldSettingRow title={checkboxStyle}>
        <SelectGroup
          aria-label={checkboxStyle}
          value={draft.checkbox_style}
          options={CHECKBOX_STYLES}
          disabled={readonly}
          onChange={(picked) => {
            // Looking up the entry gives a value of the exact style type instead of the loose one
            // from the select. A value that matches no entry, such as null, changes nothing.
            const style = CHECKBOX_STYLES.find(({ value }) => value === picked);
            if (style) onChange({ checkbox_style: style.value });
          }}
          className={SETTING_SELECT_CLASS}
        />
      </FieldSettingRow>
      {draft.checkbox_style === 'toggle' && (
        <FieldSettingRow title={switchWords}>
          {(['checkbox_true_text', 'checkbox_false_text'] as const).map((key) => (
            <TextInput
              key={key}
              aria-label={SWITCH_WORDS[key].label}
              placeholder={SWITCH_WORDS[key].hint}
              maxLength={SWITCH_WORDS_MAX}
              value={draft[key]}
              onChange={(typed) => onChange({ [key]: String(typed) })}
              className="w-29"
            />
          ))}
        </FieldSettingRow>
      )}
    </>
  );
}
