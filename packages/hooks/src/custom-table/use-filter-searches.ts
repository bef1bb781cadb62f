import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import {
  createPersonFilterSearch,
  createRowFilterRowSearch,
  type SearchPeople,
  type SearchRows,
} from './filter-searches';

/** The search of a 人員 filter. It always uses the newest `search`. */
export function usePersonFilterSearch(search: SearchPeople) {
  const latest = useLatest(search);
  const [store] = useState(() => createPersonFilterSearch({ search: (...asked) => latest.read()(...asked) }));
  return useStore(store);
}

/** The search of a 關聯 filter. It always uses the newest `search`. */
export function useRowFilterRowSearch(search: SearchRows) {
  const latest = useLatest(search);
  const [store] = useState(() => createRowFilterRowSearch({ search: (...asked) => latest.read()(...asked) }));
  return useStore(store);
}
