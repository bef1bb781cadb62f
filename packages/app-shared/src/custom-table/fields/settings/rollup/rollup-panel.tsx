/*
 * Reads the relation cards from the store and passes them on to `FieldRollupSettings` with the
 * draft and the catalog; `apply` serves there as `onChange`.
 */
import { useRelationCards } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import type { SettingsPanelProps } from '../settings-panel-props';
import { FieldRollupSettings } from './field-rollup-settings';

export function RollupPanel({ store, draft, saved, catalog, readonly, apply }: SettingsPanelProps) {
  const { savedFields, ...list } = useRelationCards(store);
  return (
    <FieldRollupSettings
      draft={draft}
      saved={saved}
      list={list}
      savedFields={savedFields}
      catalog={catalog}
      readonly={readonly}
      onChange={apply}
    />
  );
}
