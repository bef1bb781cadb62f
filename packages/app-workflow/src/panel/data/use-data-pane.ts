import { hasFiles, type LineFiles } from '@velmora/core/workflow/run/run-files';
import { PANE_VIEWS, shownPaneView, type PaneView } from '@velmora/core/workflow/node-data/pane-views';
import { holds } from '@velmora/core/workflow/pinned-data/holds';
import { useWholeWords } from '@velmora/hooks/shared/use-whole-words';
import { useDeferredValue, useMemo, useState } from 'react';
import { foundItemsText } from './data-pane-words';

/** The view of a data pane and its search, over the items of the output line that is open. */
export function useDataPane(items: readonly unknown[], files: LineFiles, view: PaneView) {
  const [isSearching, setIsSearching] = useState(false);
  const [word, setWord] = useState('');
  // Reading through large items takes longer than typing the next letter.
  const search = useDeferredValue(useWholeWords(word));
  const wanted = search.trim().toLowerCase();
  const found = useMemo(
    () => (wanted === '' ? items : items.filter((item) => holds(item, wanted))),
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
      // Without the box, nobody would know why items are missing.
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

/** The output line on the screen: the one that was picked, or else the first that holds something. */
export function useOutputLine(lines: readonly (readonly unknown[])[]): [number, (line: number) => void] {
  const [picked, pick] = useState<number | null>(null);
  const first = Math.max(
    lines.findIndex((items) => items.length > 0),
    0,
  );
  return [picked ?? first, pick];
}
