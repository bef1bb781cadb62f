/*
 * Shows several typed values as chips and, unless read-only, lets the person add and remove them.
 * The chips are labels only: prefix, suffix and shortening are applied to them, while additions
 * and removals work on the list read from the value. Only the words being typed are kept in state.
 */
import { CHIPS_ADD_PLACEHOLDER } from '@velmora/core/custom-table/field-input/pick-words';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import {
  listAfterAdd,
  listAfterRemove,
  listValueOf,
  textChipsOf,
  textInputType,
} from '@velmora/core/custom-table/field-input/typed-values';
import { withAffix } from '@velmora/core/custom-table/field-layout/field-affix';
import { ChipsInput, ShownChips } from '@velmora/ui/form/chips/chips-input';
import { useState } from 'react';
import type { FieldKindProps } from '../field-input-props';
import { ShownValue } from '../shown-value';

/** The input for several typed values. */
export function FieldChipsInput(props: FieldKindProps) {
  const { field, value, readonly, inGrid, cut, affix } = props;
  // With the suffix " 公分" the value 7 gets the label "7 公分", while the list still holds 7.
  const chips = textChipsOf(listValueOf(value)).map(({ id, label }) => ({
    id,
    label: withAffix(drawnText(label), affix),
  }));
  const box = { 'aria-label': field.name, chips, oneLine: inGrid && cut };
  if (!readonly) return <TypedChips {...props} box={box} />;
  // Without a chip, the frame of the chips would be a line.
  return chips.length > 0 ? <ShownChips {...box} /> : <ShownValue inGrid={inGrid} />;
}

/**
 * Removal looks up the position of the pressed chip and removes that position from the list. Chips
 * and list must therefore have the same order and length. Going by position and not by text lets
 * one of two equal texts be removed.
 */
function TypedChips({
  field,
  value,
  onChange,
  box,
}: FieldKindProps & { box: Pick<Parameters<typeof ShownChips>[0], 'aria-label' | 'chips' | 'oneLine'> }) {
  const [words, setWords] = useState('');
  const list = listValueOf(value);
  return (
    <ChipsInput
      {...box}
      value={words}
      onValueChange={setWords}
      inputType={textInputType(field) === 'number' ? 'number' : 'text'}
      placeholder={CHIPS_ADD_PLACEHOLDER}
      onAdd={(typed) => {
        // If the typed words give no new list, nothing is reported and they stay in the box. They
        // are cleared only after a successful addition.
        const next = listAfterAdd(field, list, typed);
        if (!next) return;
        onChange(next);
        setWords('');
      }}
      onRemove={(id) =>
        onChange(
          listAfterRemove(
            list,
            box.chips.findIndex((chip) => chip.id === id),
          ),
        )
      }
    />
  );
}
