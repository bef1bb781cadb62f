import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import type { FilterLine } from '@velmora/core/custom-table/row-filter/filter-line';
import { lineFilterOf } from '@velmora/core/custom-table/row-filter/line-filter';
import { trimLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FilterBoxProps {
  line: FilterLine;
  value: FieldFilterValue | null;
  onChange: (value: FieldFilterValue | null) => void;
}

/** What differs between the input of a text filter and the two inputs of a number filter. */
export interface FilterBoxKind<Words> {
  wordsOf(value: FieldFilterValue | null): Words;
  /** Returns null if the text filters nothing. */
  valueOf(line: FilterLine, words: Words): FieldFilterValue | null;
  /** Whether two texts mean the same filter. */
  isSame(one: Words, other: Words): boolean;
}

export const TEXT_FILTER_BOX: FilterBoxKind<string> = {
  wordsOf: (value) => (value?.kind === 'text' ? value.contains : ''),
  valueOf: (line, contains) => lineFilterOf(line, 'text', { contains }),
  isSame: (one, other) => trimLikeTheServer(one) === trimLikeTheServer(other),
};

/** The typed texts of both limits. */
export interface NumberWords {
  min: string;
  max: string;
}

export const NUMBER_FILTER_BOX: FilterBoxKind<NumberWords> = {
  wordsOf: (value) =>
    value?.kind === 'number'
      ? { min: String(value.min ?? ''), max: String(value.max ?? '') }
      : { min: '', max: '' },
  valueOf: (line, { min, max }) => lineFilterOf(line, 'number', { min: boundOf(min), max: boundOf(max) }),
  isSame: (one, other) => boundOf(one.min) === boundOf(other.min) && boundOf(one.max) === boundOf(other.max),
};

const boundOf = (words: string) =>
  words.trim() !== '' && Number.isFinite(Number(words)) ? Number(words) : null;

export interface FilterBoxState<Words> {
  /** The text in the input. */
  typed: Words;
  /** Whether the person has just emptied the input. */
  emptied: boolean;
  type(words: Words): void;
  /** Text that an input method is composing is shown, but not reported yet. */
  compose(isComposing: boolean): void;
  /** Reports the filter now, without waiting for the pause. */
  flush(): void;
  /** Must be called after each render. */
  follow(props: FilterBoxProps): void;
}

export type FilterBox<Words> = StoreApi<FilterBoxState<Words>>;

/** The text in the input of a filter. It is reported as a filter after a pause in the typing. */
export function createFilterBox<Words>(
  kind: FilterBoxKind<Words>,
  firstProps: FilterBoxProps,
  pauseOptions?: { timers?: Pick<Timers, 'after'> },
): FilterBox<Words> {
  let props = firstProps;
  let held = kind.wordsOf(props.value);
  let isComposing = false;

  return createStore<FilterBoxState<Words>>((set, get) => {
    const pause = createTypingPause<Words>((words) => {
      const value = kind.valueOf(props.line, words);
      props.onChange(value);
      if (!value) set({ emptied: true });
    }, pauseOptions);

    return {
      typed: held,
      emptied: false,

      type(words) {
        set({ typed: words, emptied: false });
        if (isComposing) pause.stop();
        else pause.typed(words);
      },

      compose(isOn) {
        isComposing = isOn;
        if (isOn) pause.stop();
        else pause.typed(get().typed);
      },

      flush: pause.flush,

      follow(next) {
        props = next;
        const outside = kind.wordsOf(next.value);
        const hasChanged = !kind.isSame(outside, held);
        held = outside;
        const { typed, emptied } = get();
        if (hasChanged && !isComposing && !kind.isSame(outside, typed)) {
          pause.stop();
          set({ typed: outside });
        }
        if (!emptied) return;
        // If the filter cannot be empty, its value is shown again.
        set(kind.valueOf(next.line, outside) ? { emptied: false, typed: outside } : { emptied: false });
      },
    };
  });
}
