import { ROW_REM } from '@velmora/app-shared/layout/rows-in-view';
import { useOpenRowInView } from '@velmora/app-shared/layout/use-open-row-in-view';
import type { ShownTreeRow } from '@velmora/core/document/tree/shown-tree-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { RefObject } from 'react';
import { useStore } from 'zustand';

/** Marks the position of the open page's row in a tree. In a long tree, the row itself may not be rendered. */
export function OpenRowMark({ rows, openPage }: { rows: readonly ShownTreeRow[]; openPage: OpenPageStore }) {
  const openId = useStore(openPage, ({ selectedId }) => selectedId);
  const index = rows.findIndex(({ page }) => page.id === openId);
  if (index < 0) return null;
  return (
    <div
      data-open-row
      style={{ top: `${index * ROW_REM}rem` }}
      className="pointer-events-none absolute h-8 w-px scroll-my-20"
    />
  );
}

/** Scrolls the sidebar to the row of each page that is opened. It unfolds nothing. */
export function ScrollToOpenRow({
  sidebar,
  openPage,
}: {
  sidebar: RefObject<HTMLElement | null>;
  openPage: OpenPageStore;
}) {
  const openId = useStore(openPage, ({ selectedId }) => selectedId);
  // A new page stays the same one when the site gives it its id.
  useOpenRowInView(sidebar, openId === null ? [] : [earlyIds.firstId(openId)]);
  return null;
}
