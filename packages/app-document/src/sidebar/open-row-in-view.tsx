import { ROW_REM } from '@velmora/app-shared/layout/rows-in-view';
import type { ShownTreeRow } from '@velmora/core/document/tree/shown-tree-rows';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import { useEffect, type RefObject } from 'react';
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

/**
 * Scrolls the sidebar to the row of each page that is opened. It unfolds nothing, and does not scroll if a row of that
 * page is already visible, because a press in 最愛 must not move the list under the pointer.
 */
export function ScrollToOpenRow({
  sidebar,
  openPage,
}: {
  sidebar: RefObject<HTMLElement | null>;
  openPage: OpenPageStore;
}) {
  const openId = useStore(openPage, ({ selectedId }) => selectedId);
  useEffect(() => {
    const box = sidebar.current;
    if (openId === null || !box) return;
    const view = box.getBoundingClientRect();
    const isInView = [...box.querySelectorAll('[aria-current=page]')]
      .map((row) => row.getBoundingClientRect())
      .some(({ top, bottom }) => bottom > view.top && top < view.bottom);
    if (!isInView) box.querySelector('[data-open-row]')?.scrollIntoView({ block: 'nearest' });
  }, [sidebar, openId]);
  return null;
}
