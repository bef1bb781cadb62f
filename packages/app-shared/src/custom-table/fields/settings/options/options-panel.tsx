import { useOptionDraft } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import type { SettingsPanelProps } from '../settings-panel-props';
import { FieldOptionsEditor } from './field-options-editor';

/** The line that adds a choice keeps its words in the field list, so they outlast a change of type and back. */
export function OptionsPanel({ store, fieldKey, draft, readonly }: SettingsPanelProps) {
  const newOption = useOptionDraft(store, fieldKey);
  const { setOptionDraft, addOption, editOptions } = store.getState();
  return (
    <FieldOptionsEditor
      draft={draft}
      readonly={readonly}
      newOption={newOption}
      onNewOption={(text) => setOptionDraft(fieldKey, text)}
      onAdd={() => addOption(fieldKey)}
      onEdit={(edit) => editOptions(fieldKey, edit)}
    />
  );
}
