import { holdValue, type Holder } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useState, type Dispatch, type SetStateAction } from 'react';
import { createUseKeptForPlace } from './use-kept-for-place';

const useKeptWords = createUseKeptForPlace<Holder<string>>();

/** The words in a send box. Given a place, they are there again when the person comes back to it. */
export function useBoxWords(keptPlace: string | null): [string, Dispatch<SetStateAction<string>>] {
  const kept = useKeptWords(keptPlace, () => holdValue(''));
  const [words, setWords] = useState(kept.read);
  useLayoutEffect(() => kept.take(words), [kept, words]);
  return [words, setWords];
}
