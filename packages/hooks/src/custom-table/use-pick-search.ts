import { useEffect, useState } from 'react';
import { useLatest } from '../shared/use-latest';
import { createPickSearch, type PickSearch, type PickSearchParts } from './pick-search';

/** The search of an input for choosing people or rows. Later changes of `waitMs` are ignored. */
export function usePickSearch<Option extends { id: string }>(
  parts: PickSearchParts<Option>,
): PickSearch<Option> {
  const latest = useLatest(parts);
  const [search] = useState(() =>
    createPickSearch<Option>({
      search: (words) => latest.read().search(words),
      ready: () => latest.read().ready(),
      pickedIds: () => latest.read().pickedIds(),
      holdsFocus: () => latest.read().holdsFocus(),
      waitMs: parts.waitMs,
    }),
  );
  useEffect(() => search.dispose, [search]);
  return search;
}
