import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import {
  createPersonFilterSearch,
  createRowFilterRowSearch,
  type SearchPeople,
  type SearchRows,
} from './filter-searches';

/** The search of one 人員 filter, over the newest `search`. */
export function usePersonFilterSearch(search: SearchPeople) {
  const latest = useLatest(search);
  const [store] = useState(() => createPersonFilterSearch({ search: (...asked) => latest.read()(...asked) }));
  return useStore(store);
}

/** The search of one 關聯 filter, over the newest `search`. */
export function useRowFilterRowSearch(search: SearchRows) {
  const latest = useLatest(search);
  const [store] = useState(() => createRowFilterRowSearch({ search: (...asked) => latest.read()(...asked) }));
  return useStore(store);
}
