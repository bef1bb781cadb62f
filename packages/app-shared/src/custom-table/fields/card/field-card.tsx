import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import { fieldLabelOf } from '@velmora/core/table-view/picks/pickable-fields';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { useFieldCardFold } from '@velmora/hooks/custom-table/field-editor/use-field-card-fold';
import { useCanRestoreField, useFieldDraft } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { memo, useState } from 'react';
import { FieldSettingsDrawer } from '../settings/field-settings-drawer';
import { FieldRemoveButton, FieldRestoreButton } from './field-card-buttons';
import { FieldEnabledSwitch } from './field-enabled-switch';
import { FieldNameInput } from './field-name-input';
import { FieldTypePicker, fieldTypeOptions } from './field-type-picker';
import { focusCard, focusNextCard } from './focus-card';
import { SortableCard, type CardPlace } from './sortable-card';

export interface FieldCardProps extends CardPlace {
  store: FieldListStore;
  /** The field's client key, which it has before it is saved. */
  fieldKey: string;
  readonly: boolean;
  /** True for a new card, whose name gets the focus. */
  justAdded?: boolean;
}

/** With `memo`, the first change in the dialog, which enables its save button, does not render every card again. */
export const FieldCard = memo(function FieldCard({
  store,
  fieldKey,
  readonly,
  justAdded = false,
  ...place
}: FieldCardProps) {
  const draft = useFieldDraft(store, fieldKey);
  const canRestore = useCanRestoreField(store, fieldKey, draft);
  const fold = useFieldCardFold(store, fieldKey, draft);
  // The settings are rendered when the card is first unfolded. Most never are, and rendering all of them nearly doubles
  // the time to open a long list.
  const [wasOpen, setWasOpen] = useState(fold.open);
  if (fold.open && !wasOpen) setWasOpen(true);
  if (!draft) return null;

  const { rename, retype, toggleEnabled, restore, remove } = store.getState();
  const isLocked = readonly || !isKnownFieldType(draft.type);
  return (
    <SortableCard
      {...place}
      name={fieldLabelOf(draft)}
      isHidden={draft.is_hidden}
      isGripLocked={isLocked}
      isOpen={fold.open}
      onOpenChange={fold.setOpen}
      controls={
        <>
          <FieldNameInput
            required
            autoFocus={justAdded}
            name={draft.name}
            struck={draft.is_hidden}
            disabled={isLocked}
            onRename={(name) => rename(fieldKey, name)}
          />
          <FieldTypePicker
            value={draft.type}
            options={fieldTypeOptions(draft.type)}
            disabled={isLocked}
            onRetype={(type) => retype(fieldKey, type)}
          />
          <FieldEnabledSwitch
            enabled={!draft.is_hidden}
            disabled={isLocked}
            onToggle={() => toggleEnabled(fieldKey)}
          />
          <FieldRestoreButton
            disabled={isLocked || !canRestore}
            onRestore={(button) => {
              focusCard(button);
              restore(fieldKey);
            }}
          />
          <FieldRemoveButton
            disabled={isLocked}
            onRemove={(button) => {
              focusNextCard(button);
              remove(fieldKey);
            }}
          />
        </>
      }
    >
      {wasOpen && (
        <FieldSettingsDrawer
          store={store}
          fieldKey={fieldKey}
          draft={draft}
          warning={fold.warning}
          readonly={readonly}
        />
      )}
    </SortableCard>
  );
});
