import { useState } from 'react';

/**
 * An id for each of `count` rows that have none of their own. A row keeps it when an earlier one is removed, and with
 * it what is typed in its boxes.
 */
export function useRowIds(count: number) {
  const [ids, setIds] = useState<readonly number[]>([]);
  if (ids.length !== count) {
    const last = Math.max(0, ...ids);
    setIds(Array.from({ length: count }, (_, at) => ids[at] ?? last + 1 + at));
  }
  return { ids, forget: (id: number) => setIds((held) => held.filter((each) => each !== id)) };
}
