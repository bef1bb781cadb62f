import { useEffect, useRef, type RefObject } from 'react';

/**
 * Scrolls the sidebar around `list` to the row of what is opened or created. If the row is not
 * rendered, an element with `data-open-row` marks its position. Nothing scrolls if an open row is already visible, or
 * if one is only closed, because a press on a row must not move the list under the pointer.
 */
export function useOpenRowInView(list: RefObject<HTMLElement | null>, openIds: readonly string[]): void {
  const openBefore = useRef<readonly string[]>([]);
  useEffect(() => {
    const isOpened = openIds.some((id) => !openBefore.current.includes(id));
    openBefore.current = openIds;
    const sidebar = list.current?.closest('nav');
    if (!isOpened || !sidebar) return;
    const view = sidebar.getBoundingClientRect();
    const rows = [...sidebar.querySelectorAll('[aria-current]')];
    const isInView = rows
      .map((row) => row.getBoundingClientRect())
      .some(({ top, bottom }) => bottom > view.top && top < view.bottom);
    if (!isInView)
      (sidebar.querySelector('[data-open-row]') ?? rows[0])?.scrollIntoView({ block: 'nearest' });
  }, [list, openIds]);
}
