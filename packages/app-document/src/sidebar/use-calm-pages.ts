import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { systemTimers } from '@velmora/core/time/timers';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { type PointerEvent, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';

/** The longest time for which the new pages of others are held back. */
const MOST_LATE_MS = 5000;

/**
 * The pages of the tree. While the pointer is in the sidebar, pages that others have just added wait, because they would
 * move the page that the person is about to press. In a tree, the others cannot be laid around that one, as
 * `useSteadyOrder` does it.
 */
export function useCalmPages(tree: PageTreeStore) {
  const pages = useStore(tree, (state) => state.pages);
  const archived = useStore(tree, (state) => state.archived);
  const trash = useStore(tree, (state) => state.trash);
  const [isPointed, setPointed] = useState(false);
  // A page that the person restores is not new.
  const ids = useMemo(
    () => new Set([...pages, ...archived, ...trash].map(({ id }) => id)),
    [pages, archived, trash],
  );
  const [known, setKnown] = useState(ids);
  const shown = useMemo((): readonly SidebarPageRow[] => {
    const isLate = ({ id }: SidebarPageRow) => isPointed && !known.has(id) && !earlyIds.beganHere(id);
    return pages.some(isLate) ? pages.filter((page) => !isLate(page)) : pages;
  }, [pages, known, isPointed]);

  const isWaiting = shown !== pages;
  if (!isWaiting && known !== ids) setKnown(ids);
  useEffect(
    () => (isWaiting ? systemTimers.after(MOST_LATE_MS, () => setPointed(false)) : undefined),
    [isWaiting],
  );

  return {
    pages: shown,
    pointer: {
      // The browser also reports a movement when the rows move under a resting pointer.
      onPointerMove: ({ movementX, movementY }: PointerEvent) =>
        (movementX !== 0 || movementY !== 0) && setPointed(true),
      onPointerLeave: () => setPointed(false),
    },
  };
}
