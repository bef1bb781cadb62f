import { BOARD_COLUMN_STEPS } from '@velmora/core/board/cards/masonry-spans';
import { useSyncExternalStore } from 'react';

/** Returns the number of columns that fit into the window. The classes of the grid use the same breakpoints. */
export const useColumnCount = (): number => useSyncExternalStore(subscribe, readColumnCount);

const QUERIES = BOARD_COLUMN_STEPS.map((rem) => window.matchMedia(`(width >= ${rem}rem)`));

const readColumnCount = () => 1 + QUERIES.filter(({ matches }) => matches).length;

function subscribe(listener: () => void): () => void {
  for (const query of QUERIES) query.addEventListener('change', listener);
  return () => {
    for (const query of QUERIES) query.removeEventListener('change', listener);
  };
}
