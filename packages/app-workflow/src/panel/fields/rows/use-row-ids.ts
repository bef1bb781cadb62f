import { useState } from 'react';

/**
 * Returns an id for each of `count` rows that have none. A row keeps its id when an earlier one is removed, and with it
 * the text in its inputs.
 */
export function useRowIds(count: number) {
  const [ids, setIds] = useState<readonly number[]>([]);
  if (ids.length !== count) {
    const last = Math.max(0, ...ids);
    setIds(Array.from({ length: count }, (_, at) => ids[at] ?? last + 1 + at));
  }
  return { ids, forget: (id: number) => setIds((held) => held.filter((each) => each !== id)) };
}
