/*
 * Maps each kind of settings to the component that edits it, so that a caller can pick a panel by
 * kind and give all of them the same props. The `Record` type makes a kind without a panel a type
 * error.
 */
import type { SettingsKind } from '@velmora/core/custom-table/field-editor/field-type-changes';
import type { ComponentType } from 'react';
import { FormulaPanel } from './formula-panel';
import { OptionsPanel } from './options/options-panel';
import { FieldCheckboxSettings } from './plain/field-checkbox-settings';
import { FieldDatetimeSettings } from './plain/field-datetime-settings';
import { FieldMultipleSetting } from './plain/field-multiple-setting';
import { FieldRelationSettings } from './relation/field-relation-settings';
import { RollupPanel } from './rollup/rollup-panel';
import type { PlainSettingProps, SettingsPanelProps } from './settings-panel-props';

/**
 * Must be called at module level, as below. Each call creates a new component type, so a call
 * during a render would make React mount the panel anew and lose its state.
 */
const plain = (Setting: ComponentType<PlainSettingProps>) =>
  function PlainPanel({ draft, readonly, apply }: SettingsPanelProps) {
    return <Setting draft={draft} readonly={readonly} onChange={apply} />;
  };

/** The component for each kind of settings. */
export const SETTINGS_PANELS: Record<SettingsKind, ComponentType<SettingsPanelProps>> = {
  multiple: plain(FieldMultipleSetting),
  options: OptionsPanel,
  checkbox: plain(FieldCheckboxSettings),
  datetime: plain(FieldDatetimeSettings),
  relation: ({ apply, ...props }) => <FieldRelationSettings {...props} onChange={apply} />,
  rollup: RollupPanel,
  formula: FormulaPanel,
};
