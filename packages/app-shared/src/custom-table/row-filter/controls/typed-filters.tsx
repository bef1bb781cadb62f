/*
 * Offers the row filter controls that are typed into: one box for text, and a pair for the minimum
 * and maximum of a number. What is typed lives in the state from `useFilterBox`, which also gets
 * the props with the filter and its `onChange`. The inputs show `box.typed` rather than the
 * filter, so the text can be ahead of the filter. `TypedBoxes` wraps both variants and reports
 * composition and loss of focus to that state.
 */
import { TEXT_FILTER_MAX_LENGTH } from '@velmora/core/custom-table/row-filter/filter-kind-rules';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import {
  NUMBER_FILTER_BOX,
  TEXT_FILTER_BOX,
  type FilterBoxState,
} from '@velmora/hooks/custom-table/row-filter/filter-box';
import { useFilterBox } from '@velmora/hooks/custom-table/row-filter/use-filter-box';
import { focusLeaves } from '@velmora/ui/focus-leaves';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import type { ReactNode } from 'react';
import type { FilterControlProps } from './filter-control-props';

export function TextFieldFilter(props: FilterControlProps) {
  const box = useFilterBox(TEXT_FILTER_BOX, props);
  return (
    <TypedBoxes box={box}>
      <TextInput
        type="search"
        aria-label={props.line.name}
        placeholder={ROW_FILTER_WORDS.typeWords}
        maxLength={TEXT_FILTER_MAX_LENGTH}
        value={box.typed}
        onChange={(words) => box.type(String(words))}
      />
    </TypedBoxes>
  );
}

/** Filters a 數字 field by its minimum and maximum. */
export function NumberBoxes(props: FilterControlProps) {
  // Both sides share one box state, so they are typed, composed and flushed together.
  const box = useFilterBox(NUMBER_FILTER_BOX, props);
  // Typing on one side copies the other from `box.typed`, since `type` is given the whole pair.
  // With a minimum of 5, typing 9 as the maximum passes both.
  const boxOf = (side: 'min' | 'max') => (
    <TextInput
      type="number"
      step="any"
      aria-label={`${props.line.name}${ROW_FILTER_WORDS[side]}`}
      placeholder={ROW_FILTER_WORDS[side]}
      value={box.typed[side]}
      onChange={(words) => box.type({ ...box.typed, [side]: String(words) })}
    />
  );
  return (
    <TypedBoxes box={box}>
      {boxOf('min')}
      <span aria-hidden className="text-muted">
        –
      </span>
      {boxOf('max')}
    </TypedBoxes>
  );
}

/**
 * Only the two functions that do not depend on the typed value are asked for, so a box of text and
 * a box of numbers both fit.
 */
interface TypedBoxesProps {
  box: Pick<FilterBoxState<unknown>, 'compose' | 'flush'>;
  children: ReactNode;
}

/** Typed text takes effect at once when the focus leaves all inputs of the filter. */
const TypedBoxes = ({ box, children }: TypedBoxesProps) => (
  <div
    className="flex min-w-0 items-center gap-1.5"
    onCompositionStart={() => box.compose(true)}
    onCompositionEnd={() => box.compose(false)}
    onBlur={(event) => {
      // React's `onBlur` also fires when an input inside loses the focus. Going from the minimum
      // to the maximum stays within the element, so nothing is flushed yet.
      if (focusLeaves(event.currentTarget, event)) box.flush();
    }}
  >
    {children}
  </div>
);
