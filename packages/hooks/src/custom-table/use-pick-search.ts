import { useEffect, useState } from 'react';
import { useLatest } from '../shared/use-latest';
import { createPickSearch, type PickSearch, type PickSearchEnvironment } from './pick-search';

/** The search of an input for choosing people or rows. Later changes of `waitMs` are ignored. */
export function usePickSearch<Option extends { id: string }>(
  environment: PickSearchEnvironment<Option>,
): PickSearch<Option> {
  const latest = useLatest(environment);
  const [search] = useState(() =>
    createPickSearch<Option>({
      search: (words) => latest.read().search(words),
      ready: () => latest.read().ready(),
      pickedIds: () => latest.read().pickedIds(),
      holdsFocus: () => latest.read().holdsFocus(),
      waitMs: environment.waitMs,
    }),
  );
  useEffect(() => search.dispose, [search]);
  return search;
}
