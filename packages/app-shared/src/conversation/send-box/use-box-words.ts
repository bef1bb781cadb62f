import { useLayoutEffect, useState, type Dispatch, type SetStateAction } from 'react';
import { createStore, type StoreApi } from 'zustand';
import { createUseKeptForPlace } from './use-kept-for-place';

export interface BoxWords {
  words: string;
  setWords: Dispatch<SetStateAction<string>>;
  /**
   * Empties the box. The person may leave while their message is being scheduled, so after the box has unmounted
   * this still takes its words out of their place, unless they have been changed there since.
   */
  dropWords: () => void;
}

const useKeptWords = createUseKeptForPlace<StoreApi<string>>((box) => box.getState().trim() !== '');
const makeWords = () => createStore<string>(() => '');

/** Returns a function that reads what stands in the box of a place. */
export function useWaitingWords(keptPlace: string): () => string {
  return useKeptWords(keptPlace, makeWords).getState;
}

/** The words in a send box. Given a place, they are there again when the person comes back to it. */
export function useBoxWords(keptPlace: string | null): BoxWords {
  const kept = useKeptWords(keptPlace, makeWords);
  // The box has a state of its own, because a fill sets its words while it renders.
  const [words, setWords] = useState(kept.getState);
  useLayoutEffect(() => kept.setState(words));
  useLayoutEffect(() => kept.subscribe((now) => now === '' && setWords('')), [kept]);

  function dropWords(): void {
    setWords('');
    if (kept.getState() === words) kept.setState('');
  }

  return { words, setWords, dropWords };
}
