import { useLayoutEffect, useState, type Dispatch, type SetStateAction } from 'react';
import { createStore, type StoreApi } from 'zustand';
import { createUseKeptForPlace } from './use-kept-for-place';

export interface BoxWords {
  words: string;
  setWords: Dispatch<SetStateAction<string>>;
  /** The text as it is kept for the place. */
  kept: StoreApi<string>;
}

const useKeptWords = createUseKeptForPlace<StoreApi<string>>((box) => box.getState().trim() !== '');
const makeWords = () => createStore<string>(() => '');

/** Returns the text that is kept for a place, which may be changed while the box is not on the screen. */
export function useWaitingWords(keptPlace: string): StoreApi<string> {
  return useKeptWords(keptPlace, makeWords);
}

/** The text of a send box. If a place is given, it is kept until the person returns. */
export function useBoxWords(keptPlace: string | null): BoxWords {
  const kept = useKeptWords(keptPlace, makeWords);
  // The box has its own state, because its text may be replaced during a render.
  const [words, setWords] = useState(kept.getState);
  useLayoutEffect(() => kept.setState(words));
  useLayoutEffect(() => kept.subscribe(setWords), [kept]);

  return { words, setWords, kept };
}
