/*
 * Draws the toggle for the paired field and, below it, the name of that field. It decides nothing
 * about the pair itself: `pair` says what to show, and `onTurn` and `onName` report what the
 * person does.
 */
import {
  RELATION_SETTINGS_WORDS,
  type RelationPairPart,
} from '@velmora/core/custom-table/field-editor/relation-panel';
import { PAIR_NAME_MAX } from '@velmora/core/custom-table/field-editor/relation-settings';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { useId } from 'react';
import { FieldSettingRow } from '../field-setting-row';

const { pairName } = RELATION_SETTINGS_WORDS;

interface RelationPairProps {
  pair: RelationPairPart;
  readonly: boolean;
  onTurn: (isOn: boolean) => void;
  onName: (name: string) => void;
}

/**
 * A fixed name is text and any other name is an input. A fixed but empty name hides the row, while
 * an empty name that can be edited keeps it.
 */
export function RelationPair({ pair, readonly, onTurn, onName }: RelationPairProps) {
  // The id is unique for each instance, so a press on the label reaches the toggle beside it and
  // not one in another card.
  const id = useId();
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
