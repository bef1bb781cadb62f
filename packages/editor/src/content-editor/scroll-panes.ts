/** The nearest box around an element that scrolls its content. Never the page itself. */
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

/** The visible top and bottom of a pane, in viewport pixels. The page's own box reaches far beyond the window. */
export function edgesOf(scroller: Element): { top: number; bottom: number } {
  if (scroller === pageScroller()) return { top: 0, bottom: window.innerHeight };
  const { top, bottom } = scroller.getBoundingClientRect();
  return { top, bottom };
}

/** What a drag near the window's top or bottom scrolls: the nearest pane, or else the page if it is long enough. */
export function dragScroller(element: Element): Element | null {
  const page = pageScroller();
  return scrollableAncestor(element) ?? (page.scrollHeight > page.clientHeight ? page : null);
}
