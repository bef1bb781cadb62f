import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import type { FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { FIELD_SETTINGS_WORDS } from '@velmora/core/custom-table/field-editor/field-settings-words';
import {
  settingsKindsOf,
  type SettingsKind,
} from '@velmora/core/custom-table/field-editor/field-type-changes';
import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { useSavedField } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { Alert } from '@velmora/ui/modal/alert';
import { useContext, type ComponentType } from 'react';
import { FieldFormulaSettings } from '../formula/field-formula-settings';
import { WARNING_TONE } from '../warning-tone';
import { NoSettings } from './no-settings';
import { FieldOptionsSettings } from './options/field-options-settings';
import { FieldCheckboxSettings } from './plain/field-checkbox-settings';
import { FieldDatetimeSettings } from './plain/field-datetime-settings';
import { FieldMultipleSetting } from './plain/field-multiple-setting';
import { FieldRelationSettings } from './relation/field-relation-settings';
import { FieldRollupSettings } from './rollup/field-rollup-settings';
import type { SettingsPanelProps } from './settings-panel-props';
import { ThisTableContext } from './this-table-context';

const SETTINGS_PANELS: Record<SettingsKind, ComponentType<SettingsPanelProps>> = {
  multiple: FieldMultipleSetting,
  options: FieldOptionsSettings,
  checkbox: FieldCheckboxSettings,
  datetime: FieldDatetimeSettings,
  relation: FieldRelationSettings,
  rollup: FieldRollupSettings,
  formula: FieldFormulaSettings,
};

export interface FieldSettingsDrawerProps {
  store: FieldListStore;
  /** The client key of the field. */
  fieldKey: string;
  draft: FieldDraft;
  warning: FieldChangeWarning | null;
  readonly: boolean;
}

/**
 * The unfolded part of a field's card: the settings of its type, and the warnings about its changes. It has no state,
 * and every control only changes the card's draft. The `TooltipBox` around the cards shows its tooltips.
 */
export function FieldSettingsDrawer({ store, fieldKey, draft, warning, readonly }: FieldSettingsDrawerProps) {
  const saved = useSavedField(store, fieldKey);
  const catalog = useFieldTableCatalog();
  const thisTable = useContext(ThisTableContext);
  const kinds = settingsKindsOf(draft.type);

  if (!isKnownFieldType(draft.type))
    return <p className="text-xs text-muted">{FIELD_SETTINGS_WORDS.newerType}</p>;
  if (kinds.length === 0 && !warning) return <NoSettings />;

  const props: SettingsPanelProps = {
    store,
    fieldKey,
    draft,
    saved,
    catalog,
    thisTable: {
      id: thisTable.id,
      // This is read at each press, because the table may have been renamed in another tab of the dialog, which does
      // not render the cards again.
      get name() {
        return thisTable.readName();
      },
    },
    readonly,
    onChange: (patch) => store.getState().patch(fieldKey, patch),
  };
  return (
    <fieldset disabled={readonly} className="flex min-w-0 flex-col gap-3">
      {kinds.map((kind) => {
        const Panel = SETTINGS_PANELS[kind];
        return <Panel key={kind} {...props} />;
      })}
      {warning && (
        <Alert role="status" tone={WARNING_TONE[warning.level]} data-test="field-change-warning">
          <p className="wrap-anywhere whitespace-pre-line">{toVisibleText(warning.message)}</p>
        </Alert>
      )}
    </fieldset>
  );
}
