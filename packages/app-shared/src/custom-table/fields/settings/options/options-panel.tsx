import { useOptionDraft } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { useCallback } from 'react';
import type { SettingsPanelProps } from '../settings-panel-props';
import { FieldOptionsEditor } from './field-options-editor';
import type { EditOptions } from './option-row';

/**
 * The text for a new choice is stored in the field list, so that it is kept if the type is changed and changed back.
 */
export function OptionsPanel({ store, fieldKey, draft, readonly }: SettingsPanelProps) {
  const newOption = useOptionDraft(store, fieldKey);
  const { setOptionDraft, addOption } = store.getState();
  const edit = useCallback<EditOptions>(
    (change) => store.getState().editOptions(fieldKey, change),
    [store, fieldKey],
  );
  return (
    <FieldOptionsEditor
      draft={draft}
      readonly={readonly}
      newOption={newOption}
      onNewOption={(text) => setOptionDraft(fieldKey, text)}
      onAdd={() => addOption(fieldKey)}
      onEdit={edit}
    />
  );
}
