/*
 * Edits which table a relation field links to and whether that table gets a paired field.
 * `relationPanelOf` turns the props into a description of the panel, and the components below only
 * draw it. What the person does comes back through callbacks, is made into a patch by
 * `relationTargetPatch` or `relationPairPatch`, and leaves through `onChange`. There is no local
 * copy of the settings.
 */
import { useId } from 'react';
import {
  relationPanelOf,
  RELATION_SETTINGS_WORDS,
  type RelationTargetPart,
  type RelationPairPart,
} from '@velmora/core/custom-table/field-editor/relation-panel';
import {
  relationPairPatch,
  relationTargetPatch,
  PAIR_NAME_MAX,
} from '@velmora/core/custom-table/field-editor/relation-settings';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { FieldSettingRow, SETTING_SELECT_CLASS } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';

/** The settings of a 關聯 field: the table to link, and whether that table shows the links too. */
export function FieldRelationSettings(props: SettingsPanelProps) {
  const { saved, thisTable, readonly, onChange } = props;
  const panel = relationPanelOf(props);
  // A broken relation shows its line alone. This check also narrows the type, so `target` and
  // `pair` can be read below it.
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

/**
 * `target` gets another name here because `RelationTarget` has a prop called `target`, which would
 * hide the text.
 */
const { target: title, closedTable } = RELATION_SETTINGS_WORDS;

interface RelationTargetProps {
  /**
   * A 'fixed' target is shown as plain text. Otherwise a text in `reading` empties and disables
   * the select and takes the place of the placeholder. With `reading` null and a `value` of null,
   * the select falls back to its own placeholder.
   */
  target: RelationTargetPart;
  readonly: boolean;
  onPick: (tableId: string) => void;
}

export function RelationTarget({ target, readonly, onPick }: RelationTargetProps) {
  return (
    <FieldSettingRow title={title}>
      {target.kind === 'fixed' ? (
        <span className="min-w-0 py-1.5">{target.name}</span>
      ) : (
        <SelectGroup
          aria-label={title}
          value={target.reading ? null : target.value}
          options={target.options}
          // Shown if the chosen table is not among the options, for example because it was deleted.
          placeholder={target.reading ?? (target.value === null ? undefined : closedTable)}
          disabled={readonly || target.reading !== null}
          onChange={(picked) => {
            // Picking the same table again must not send a patch, as nothing has changed.
            // `target.value` is compared before the pick is turned into a string.
            if (picked !== target.value) onPick(String(picked));
          }}
          className={SETTING_SELECT_CLASS}
        />
      )}
    </FieldSettingRow>
  );
}

const { pairName } = RELATION_SETTINGS_WORDS;

interface RelationPairProps {
  pair: RelationPairPart;
  readonly: boolean;
  onTurn: (isOn: boolean) => void;
  onName: (name: string) => void;
}

/**
 * The name row depends on `pair.name`. Without it there is no row, and a fixed name of '' gives
 * none either. A fixed 'Orders' is shown as text. A name that is not fixed gets an input even if
 * it is '', so that it can be filled in.
 */
export function RelationPair({ pair, readonly, onTurn, onName }: RelationPairProps) {
  // Ties the label to its toggle. A constant id would clash as soon as two of these are on one
  // page.
  const id = useId();
  // `pair.isDisabled` locks the toggle only; the name input looks at `readonly` alone.
  const isDisabled = readonly || pair.isDisabled;
  return (
    <>
      <FieldSettingRow title="">
        <Toggle id={id} pressed={pair.isOn} disabled={isDisabled} onPressedChange={onTurn} />
        <label htmlFor={id} className="min-w-0 cursor-pointer">
          {pair.label}
        </label>
        {pair.note && <p className="w-full text-xs text-muted">{pair.note}</p>}
      </FieldSettingRow>
      {/* The paired field has no name if the person may not see it. */}
      {pair.name && !(pair.name.isFixed && !pair.name.value) && (
        <FieldSettingRow title={pairName}>
          {pair.name.isFixed ? (
            <span className="min-w-0 py-1.5">{pair.name.value}</span>
          ) : (
            <TextInput
              aria-label={pairName}
              maxLength={PAIR_NAME_MAX}
              value={pair.name.value}
              disabled={readonly}
              onChange={(typed) => onName(String(typed))}
              className="w-60 max-w-full"
            />
          )}
        </FieldSettingRow>
      )}
    </>
  );
}
