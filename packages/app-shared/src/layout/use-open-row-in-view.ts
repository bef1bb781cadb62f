import { useEffect, type RefObject } from 'react';

/**
 * Scrolls the sidebar around `list` to the row of what is opened or created. `openId` is null until that row is listed.
 * If the row is not rendered, an element with `data-open-row` marks its position. Nothing scrolls if one of its rows is
 * already visible, because a press on a row must not move the list under the pointer.
 */
export function useOpenRowInView(list: RefObject<HTMLElement | null>, openId: string | null): void {
  useEffect(() => {
    const sidebar = list.current?.closest('nav');
    if (openId === null || !sidebar) return;
    const view = sidebar.getBoundingClientRect();
    const rows = [...sidebar.querySelectorAll('[aria-current]')];
    const isInView = rows
      .map((row) => row.getBoundingClientRect())
      .some(({ top, bottom }) => bottom > view.top && top < view.bottom);
    if (!isInView)
      (sidebar.querySelector('[data-open-row]') ?? rows[0])?.scrollIntoView({ block: 'nearest' });
  }, [list, openId]);
}
