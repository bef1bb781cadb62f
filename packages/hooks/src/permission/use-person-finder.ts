import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import {
  createPersonFinderStore,
  type PersonFinder,
  type PersonFinderParts,
  type PersonFinderState,
} from './person-finder-store';

export type PersonFinderView = PersonFinderState & Pick<PersonFinder, 'search' | 'forget'>;

/** Creates one finder for each mounted field. It sends nothing after the field was unmounted. */
export function usePersonFinder(parts: PersonFinderParts): PersonFinderView {
  const [{ store, search, forget, follow, dispose }] = useState(() => createPersonFinderStore(parts));
  useLayoutEffect(() => follow(parts));
  useEffect(() => dispose, [dispose]);
  return { ...useStore(store), search, forget };
}
