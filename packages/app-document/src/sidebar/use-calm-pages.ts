import { pagesMovedHere } from '@velmora/core/document/page-requests';
import type { SidebarLists, SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { systemTimers } from '@velmora/core/time/timers';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { type PointerEvent, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { shallow } from 'zustand/shallow';

type SidebarPages = readonly SidebarPageRow[];

/** The longest time for which the changes of others are held back. */
const MOST_LATE_MS = 5000;

/**
 * The pages of the tree. While the pointer is in the sidebar, pages that others add, move or delete keep their old
 * places, because the page that the person is about to press would move. In a tree, the others cannot be laid around
 * that one, as `useSteadyOrder` does it.
 */
export function useCalmPages(tree: PageTreeStore) {
  const pages = useStore(tree, (state) => state.pages);
  const archived = useStore(tree, (state) => state.archived);
  const trash = useStore(tree, (state) => state.trash);
  const caughtUp = useStore(tree, (state) => state.caughtUp);
  const [isPointed, setPointed] = useState(false);
  const [known, setKnown] = useState({ pages, archived, trash, caughtUp });
  const shown = useMemo(
    () =>
      isPointed && known.caughtUp && isMovedByOthers(known, pages) ? inOldPlaces(known.pages, pages) : pages,
    [pages, known, isPointed],
  );

  const isWaiting = shown !== pages;
  const now = { pages, archived, trash, caughtUp };
  if (!isWaiting && !shallow(known, now)) setKnown(now);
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

/** A change by this person shows everything at once. */
function isMovedByOthers(
  known: Pick<SidebarLists, 'pages' | 'archived' | 'trash'>,
  pages: SidebarPages,
): boolean {
  const before = new Map(known.pages.map((page) => [page.id, page]));
  // A page that the person restores is not new.
  const restorable = new Set([...known.archived, ...known.trash].map(({ id }) => id));
  const isOwn = (id: string) => pagesMovedHere.has(id) || earlyIds.beganHere(id) || restorable.has(id);
  const moved: string[] = [];
  for (const { id, parent_id, position } of pages) {
    const old = before.get(id);
    if (old?.parent_id !== parent_id || old.position !== position) moved.push(id);
    before.delete(id);
  }
  moved.push(...before.keys());
  return moved.length > 0 && !moved.some(isOwn);
}

function inOldPlaces(old: SidebarPages, pages: SidebarPages): SidebarPages {
  const newest = new Map(pages.map((page) => [page.id, page]));
  return old.map((page) => {
    const { parent_id, position, group, project } = page;
    return { ...page, ...newest.get(page.id), parent_id, position, group, project };
  });
}
