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

/** What differs between the box of a text and the two boxes of a number. */
export interface FilterBoxKind<Words> {
  wordsOf(value: FieldFilterValue | null): Words;
  /** Null for words that leave no row out. */
  valueOf(line: FilterLine, words: Words): FieldFilterValue | null;
  /** Whether two words mean the same filter. */
  isSame(one: Words, other: Words): boolean;
}

export const TEXT_FILTER_BOX: FilterBoxKind<string> = {
  wordsOf: (value) => (value?.kind === 'text' ? value.contains : ''),
  valueOf: (line, contains) => lineFilterOf(line, 'text', { contains }),
  isSame: (one, other) => trimLikeTheServer(one) === trimLikeTheServer(other),
};

/** As they are typed. */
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
  /** The words in the box. */
  typed: Words;
  /** The box has just emptied its line. */
  emptied: boolean;
  type(words: Words): void;
  /** Words that an input method still holds are shown, but not handed on. */
  compose(isComposing: boolean): void;
  /** Hands on what waits. */
  flush(): void;
  /** Called after each draw. */
  follow(props: FilterBoxProps): void;
}

export type FilterBox<Words> = StoreApi<FilterBoxState<Words>>;

/** The words of one filter's box. They are handed on as a filter once the typing pauses. */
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
        // A line that is never left empty shows again what it holds.
        set(kind.valueOf(next.line, outside) ? { emptied: false, typed: outside } : { emptied: false });
      },
    };
  });
}
