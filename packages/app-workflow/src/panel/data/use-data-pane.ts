import { hasFiles, type FilesByItem } from '@velmora/core/workflow/run/run-files';
import { PANE_VIEWS, shownPaneView, type PaneView } from '@velmora/core/workflow/node-data/pane-views';
import { containsText } from '@velmora/core/workflow/pinned-data/contains-text';
import { useComposedText } from '@velmora/hooks/shared/use-composed-text';
import { useDeferredValue, useMemo, useState } from 'react';
import { foundItemsText } from './data-pane-words';

/** The chosen view and the search of a data pane, for the items of the open output. */
export function useDataPane(items: readonly unknown[], files: FilesByItem, view: PaneView) {
  const [isSearching, setIsSearching] = useState(false);
  const [word, setWord] = useState('');
  // The search is deferred, because searching large items takes longer than typing the next letter.
  const search = useDeferredValue(useComposedText(word));
  const wanted = search.trim().toLowerCase();
  const found = useMemo(
    () => (wanted === '' ? items : items.filter((item) => containsText(item, wanted))),
    [items, wanted],
  );

  const offersFiles = hasFiles([files]);
  const shownView = shownPaneView(view, offersFiles);
  const showsFound = shownView === 'table' || shownView === 'json';
  return {
    views: PANE_VIEWS.filter(({ value }) => value !== 'files' || offersFiles),
    shownView,
    isSearching,
    toggleSearch() {
      // The search is cleared, because without its input nobody would know why items are missing.
      setWord('');
      setIsSearching(!isSearching);
    },
    word,
    setWord,
    search,
    found,
    countLine: wanted !== '' && showsFound ? foundItemsText(found.length, items.length) : '',
  };
}

/** Returns the open output: the one that was chosen, or the first one with items. */
export function useOpenOutput(
  itemLists: readonly (readonly unknown[])[],
): [number, (output: number) => void] {
  const [picked, pick] = useState<number | null>(null);
  const first = Math.max(
    itemLists.findIndex((items) => items.length > 0),
    0,
  );
  return [picked ?? first, pick];
}
