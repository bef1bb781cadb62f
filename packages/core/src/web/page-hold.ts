interface PageHold {
  holders: number;
  /** The original inline styles, which are restored at the end. */
  before: { overflow: string; paddingRight: string };
}

const HOLDS = new WeakMap<Document, PageHold>();

/**
 * Prevents the page behind a dialog from scrolling. Returns a function that releases it, and the page scrolls again
 * once all callers have done so. The space of the hidden scroll bar is kept free, so that nothing moves.
 */
export function holdPageStill(page: Document = document): () => void {
  const hold = HOLDS.get(page) ?? takeHold(page);
  hold.holders += 1;
  let released = false;
  return () => {
    if (released) return;
    released = true;
    hold.holders -= 1;
    if (hold.holders > 0) return;
    page.documentElement.style.overflow = hold.before.overflow;
    page.body.style.paddingRight = hold.before.paddingRight;
    HOLDS.delete(page);
  };
}

function takeHold(page: Document): PageHold {
  const root = page.documentElement;
  const { body, defaultView: view } = page;
  const barWidth = view ? view.innerWidth - root.clientWidth : 0;
  const hold = {
    holders: 0,
    before: { overflow: root.style.overflow, paddingRight: body.style.paddingRight },
  };
  root.style.overflow = 'hidden';
  if (view && barWidth > 0) {
    const padding = Number.parseFloat(view.getComputedStyle(body).paddingRight) || 0;
    body.style.paddingRight = `${padding + barWidth}px`;
  }
  HOLDS.set(page, hold);
  return hold;
}
