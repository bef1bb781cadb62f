/*
 * Chooses the control for a filter line by its kind and, where the line allows it, puts a
 * condition select before it. That select switches between filtering by value, by empty and by not
 * empty, and the control is shown only for the first. The filter itself belongs to the owner and
 * changes through `onChange`. The only local state is whether the person has chosen to filter by
 * value.
 */
import type { FieldFilterKind } from '@velmora/core/custom-table/row-filter/field-filter';
import { takesPresence } from '@velmora/core/custom-table/row-filter/filter-line';
import { lineConditionOf, lineFilterOf } from '@velmora/core/custom-table/row-filter/line-filter';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useState, type ComponentType } from 'react';
import {
  CheckboxFieldFilter,
  OptionFieldFilter,
  PRESENCE_CHOICES,
  PresenceFieldFilter,
} from './controls/choice-filters';
import type { FilterControlProps } from './controls/filter-control-props';
import { MomentFieldFilter } from './controls/moment-field-filter';
import { PersonFieldFilter, RowsFieldFilter } from './controls/searched-filters';
import { NumberBoxes, TextFieldFilter } from './controls/typed-filters';

/**
 * The `Record` type makes a new filter kind a type error until it has a control here.
 */
const CONTROL_OF_KIND: Record<FieldFilterKind, ComponentType<FilterControlProps>> = {
  checkbox: CheckboxFieldFilter,
  text: TextFieldFilter,
  number: NumberBoxes,
  option: OptionFieldFilter,
  person: PersonFieldFilter,
  moment: MomentFieldFilter,
  rows: RowsFieldFilter,
  presence: PresenceFieldFilter,
};

const CONDITIONS = [{ value: 'value', label: ROW_FILTER_WORDS.byValue }, ...PRESENCE_CHOICES] as const;

/** One line of a Row Filter. For most fields, it can also ask whether there is a value. */
export function FilterLineControl(props: FilterControlProps) {
  const { line, value, onChange } = props;
  const Control = CONTROL_OF_KIND[line.kind];
  // Choosing the value condition sends null, which cannot say that a value is about to be entered.
  // This flag remembers it, even if the owner still passes a presence filter.
  const [isByValue, setIsByValue] = useState(false);
  // A line that is itself about presence needs no second select for the same question.
  if (line.kind === 'presence' || !takesPresence(line)) return <Control {...props} />;

  // `held` describes the filter that was passed in, and `condition` what the person sees. If the
  // person switches from empty to value while `held` is still `empty`, the control appears but
  // gets null instead of the presence filter.
  const held = lineConditionOf(value);
  // A line that the view keeps on 空值 or 非空值 holds that until the person has set a value.
  const condition = isByValue ? 'value' : held;
  const pickCondition = (picked: unknown) => {
    const next = CONDITIONS.find((one) => one.value === picked)?.value;
    // Without this check, picking the value condition again would send null and drop the value
    // that is already set.
    if (next === undefined || next === condition) return;
    setIsByValue(next === 'value');
    // Each switch replaces the whole filter, so an entered value is not kept when the person
    // changes to empty or not empty.
    onChange(next === 'value' ? null : lineFilterOf(line, 'presence', { presence: next }));
  };
  return (
    <div className="flex items-start gap-1.5">
      <div className="w-22 shrink-0">
        <SelectGroup
          aria-label={`${line.name}${ROW_FILTER_WORDS.condition}`}
          value={condition}
          options={CONDITIONS}
          onChange={pickCondition}
        />
      </div>
      {condition === 'value' && (
        <div className="min-w-0 flex-1">
          <Control {...props} value={held === 'value' ? value : null} />
        </div>
      )}
    </div>
  );
}
