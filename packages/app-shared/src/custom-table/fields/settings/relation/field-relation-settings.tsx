import { relationPanelOf } from '@velmora/core/custom-table/field-editor/relation-panel';
import {
  relationPairPatch,
  relationTargetPatch,
} from '@velmora/core/custom-table/field-editor/relation-settings';
import { StatusText } from '@velmora/ui/form/status-text';
import type { SettingsPanelProps } from '../settings-panel-props';
import { RelationPair } from './relation-pair';
import { RelationTarget } from './relation-target';

/** The settings of a 關聯 field: the table to link, and whether that table shows the links too. */
export function FieldRelationSettings(props: SettingsPanelProps) {
  const { saved, thisTable, readonly, onChange } = props;
  const panel = relationPanelOf(props);
  if (panel.kind === 'broken') return <StatusText tone="warning">{panel.line}</StatusText>;
  return (
    <>
      <RelationTarget
        target={panel.target}
        readonly={readonly}
        onPick={(tableId) => onChange(relationTargetPatch(tableId))}
      />
      {panel.pair && (
        <RelationPair
          pair={panel.pair}
          readonly={readonly}
          onTurn={(isOn) => onChange(relationPairPatch(isOn, { saved, thisTable }))}
          onName={(name) => onChange({ relation_pair_name: name })}
        />
      )}
    </>
  );
}
