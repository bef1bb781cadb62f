/*
 * Connects the formula settings to the field list: they get the list's cards and report their
 * changes through `apply`, and their hold signal is turned into a hold or a release of this field
 * in the store.
 */
import { useFieldListCards } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { FieldFormulaSettings } from '../formula/field-formula-settings';
import type { SettingsPanelProps } from './settings-panel-props';

export function FormulaPanel({
  store,
  fieldKey,
  draft,
  saved,
  thisTable,
  readonly,
  apply,
}: SettingsPanelProps) {
  const list = useFieldListCards(store);
  const { holdForFormula, releaseFormula } = store.getState();
  return (
    <FieldFormulaSettings
      fieldKey={fieldKey}
      draft={draft}
      saved={saved}
      list={list}
      tableId={thisTable.id}
      readonly={readonly}
      onChange={apply}
      onHold={(isHeld) => (isHeld ? holdForFormula : releaseFormula)(fieldKey)}
    />
  );
}
