import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { KeptViews } from '@velmora/sync/custom-table/kept-views';
import { useEffect, useState } from 'react';
import { holdValue } from '../shared/hold-value';
import { useLatest } from '../shared/use-latest';

type Screens = Pick<KeptViews, 'onScreen' | 'opened' | 'rereadEnded'>;

/**
 * Reports which views a page shows, so that they are kept for offline use. The returned function must be called
 * whenever the page has read its views again, so that the copies are updated too.
 */
export function useKeptViewsOnScreen(
  /** Null if the client keeps no views for offline use. */
  screens: Screens | null,
  kind: TableViewKind,
  /** In the order in which they are shown. */
  viewIds: readonly string[],
): () => void {
  const key = viewIds.join('\n');
  const [reported] = useState(() =>
    holdValue<{ screens: Screens | null; kind: TableViewKind; ids: string[] }>({
      screens: null,
      kind,
      ids: [],
    }),
  );

  useEffect(() => {
    const ids = key === '' ? [] : key.split('\n');
    const last = reported.read();
    reported.set({ screens, kind, ids });
    if (!screens || ids.length === 0) return;

    const end = screens.onScreen(ids.map((viewId) => ({ kind, viewId })));
    const shownBefore = last.screens === screens && last.kind === kind ? last.ids : [];
    for (const id of ids) if (!shownBefore.includes(id)) screens.opened(kind, id);
    return end;
  }, [reported, screens, kind, key]);

  const latest = useLatest({ screens, names: viewIds.map((viewId) => ({ kind, viewId })) });
  const [rereadEnded] = useState(() => () => {
    const { screens, names } = latest.read();
    if (names.length > 0) screens?.rereadEnded(names);
  });
  return rereadEnded;
}
