import type { Dispatch, SetStateAction } from 'react';
import { createStore, useStore, type StoreApi } from 'zustand';
import { createUseKeptForPlace } from './use-kept-for-place';

const useKeptWords = createUseKeptForPlace<StoreApi<string>>();

/** The words in a send box. Given a place, they are there again when the person comes back to it. */
export function useBoxWords(keptPlace: string | null): [string, Dispatch<SetStateAction<string>>] {
  const store = useKeptWords(keptPlace, () => createStore<string>()(() => ''));
  return [useStore(store), store.setState];
}
