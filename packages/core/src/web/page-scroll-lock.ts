interface ScrollLock {
  holders: number;
  /** The original inline styles, which are restored at the end. */
  before: { overflow: string; paddingRight: string };
}

const LOCKS = new WeakMap<Document, ScrollLock>();

/**
 * Prevents the page behind a dialog from scrolling. Returns a function that releases it, and the page scrolls again
 * once all callers have done so. The space of the hidden scroll bar is kept free, so that nothing moves.
 */
export function lockPageScroll(page: Document = document): () => void {
  const lock = LOCKS.get(page) ?? createLock(page);
  lock.holders += 1;
  let released = false;
  return () => {
    if (released) return;
    released = true;
    lock.holders -= 1;
    if (lock.holders > 0) return;
    page.documentElement.style.overflow = lock.before.overflow;
    page.body.style.paddingRight = lock.before.paddingRight;
    LOCKS.delete(page);
  };
}

function createLock(page: Document): ScrollLock {
  const root = page.documentElement;
  const { body, defaultView: view } = page;
  const barWidth = view ? view.innerWidth - root.clientWidth : 0;
  const lock = {
    holders: 0,
    before: { overflow: root.style.overflow, paddingRight: body.style.paddingRight },
  };
  root.style.overflow = 'hidden';
  if (view && barWidth > 0) {
    const padding = Number.parseFloat(view.getComputedStyle(body).paddingRight) || 0;
    body.style.paddingRight = `${padding + barWidth}px`;
  }
  LOCKS.set(page, lock);
  return lock;
}
