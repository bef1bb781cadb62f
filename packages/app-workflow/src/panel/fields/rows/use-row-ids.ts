import { useState } from 'react';

/**
 * Returns ids for `count` rows that have none of their own. Call `forget` with the id of a row that is removed. The
 * later rows then keep their ids, and with them the text in their inputs.
 */
export function useRowIds(count: number) {
  const [ids, setIds] = useState<readonly number[]>([]);
  if (ids.length !== count) {
    const last = Math.max(0, ...ids);
    setIds(Array.from({ length: count }, (_, at) => ids[at] ?? last + 1 + at));
  }
  return { ids, forget: (id: number) => setIds((held) => held.filter((each) => each !== id)) };
}
