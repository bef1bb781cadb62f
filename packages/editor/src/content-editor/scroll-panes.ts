/** Returns the nearest parent of an element that can be scrolled. Never returns the page itself. */
export function scrollableAncestor(element: Element | null): HTMLElement | null {
  for (let box = element?.parentElement; box && box !== document.body; box = box.parentElement) {
    if (scrollsItsContent(box)) return box;
  }
  return null;
}

export function scrollsItsContent(element: Element): boolean {
  return (
    /auto|scroll/.test(getComputedStyle(element).overflowY) && element.scrollHeight > element.clientHeight
  );
}

export function pageScroller(): Element {
  return document.scrollingElement ?? document.documentElement;
}

/**
 * Returns the visible top and bottom of a scrolled element in the viewport. For the page, its own rectangle would
 * extend beyond the window.
 */
export function edgesOf(scroller: Element): { top: number; bottom: number } {
  if (scroller === pageScroller()) return { top: 0, bottom: window.innerHeight };
  const { top, bottom } = scroller.getBoundingClientRect();
  return { top, bottom };
}

/**
 * Returns what is scrolled when a drag is near the top or bottom of the window: the nearest scrollable parent, or the
 * page if it is long enough.
 */
export function dragScroller(element: Element): Element | null {
  const page = pageScroller();
  return scrollableAncestor(element) ?? (page.scrollHeight > page.clientHeight ? page : null);
}
