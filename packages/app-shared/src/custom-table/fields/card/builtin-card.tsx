/*
 * Draws one of the built-in fields 標題 and 內容 as a card of the sortable list. What it shows comes
 * from a hook on the field list store, and its controls write back through actions of that store,
 * so the card keeps no state of its own. The type picker and the remove button are permanently
 * disabled, which gives the row the same controls as a `FieldCard`.
 */
import { BUILTIN_CARD_KEYS } from '@velmora/core/custom-table/field-editor/card-order';
import {
  BUILTIN_WORDS,
  builtinNameOf,
  type BuiltinField,
} from '@velmora/core/custom-table/table/builtin-names';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { useBuiltinSwitch } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { NoSettings } from '../settings/no-settings';
import { FieldRemoveButton, FieldRestoreButton } from './field-card-buttons';
import { FieldEnabledSwitch } from './field-enabled-switch';
import { FieldNameInput } from './field-name-input';
import { FieldTypePicker } from './field-type-picker';
import { focusCard } from './focus-card';
import { SortableCard, type CardPlace } from './sortable-card';

export interface BuiltinCardProps extends CardPlace {
  store: FieldListStore;
  builtin: BuiltinField;
  /**
   * Locks the controls and the grip, but not the folding: `onOpenChange` is passed on regardless.
   */
  readonly: boolean;
}

/** The card of 標題 or 內容. Every table has these fields, so they can be renamed and disabled, but not removed. */
export function BuiltinCard({ store, builtin, readonly, ...place }: BuiltinCardProps) {
  const { hidden, label, canRestore, open } = useBuiltinSwitch(store, builtin);
  // This is a plain read, not a subscription. The values that change between renders come from the
  // hook above.
  const { renameBuiltin, toggleBuiltin, restoreBuiltin, setOpen } = store.getState();
  // Used twice: as the placeholder while the label is empty, and as the label of the type picker's
  // single option.
  const word = BUILTIN_WORDS[builtin];
  return (
    <SortableCard
      {...place}
      name={builtinNameOf(builtin, label)}
      isHidden={hidden}
      isGripLocked={readonly || builtin === 'title'}
      isOpen={open}
      onOpenChange={(isOpen) => setOpen(BUILTIN_CARD_KEYS[builtin], isOpen)}
      controls={
        <>
          <FieldNameInput
            name={label}
            hint={word}
            struck={hidden}
            disabled={readonly}
            onRename={(name) => renameBuiltin(builtin, name)}
          />
          <FieldTypePicker value={builtin} options={[{ value: builtin, label: word }]} disabled />
          <FieldEnabledSwitch enabled={!hidden} disabled={readonly} onToggle={() => toggleBuiltin(builtin)} />
          <FieldRestoreButton
            disabled={readonly || !canRestore}
            onRestore={(button) => {
              // Must come before the restore, after which `canRestore` is false and the pressed
              // button is disabled.
              focusCard(button);
              restoreBuiltin(builtin);
            }}
          />
          <FieldRemoveButton disabled />
        </>
      }
    >
      <NoSettings />
    </SortableCard>
  );
}
