/** How many touches are held on each page. */
const heldTouches = new WeakMap<Document, number>();

const change = (page: Document, by: number) => heldTouches.set(page, (heldTouches.get(page) ?? 0) + by);

/** Notes that a touch is followed on the page. Returns the function that takes the note back. */
export function holdTouchedPage(page: Document): () => void {
  change(page, 1);
  return () => void change(page, -1);
}

/**
 * Keeps the page from scrolling under a finger that drags something in the element. The browser asks only a listener
 * that was there when the touch began. Returns the function that takes it away.
 */
export function keepThePageUnderHeldTouches(element: HTMLElement): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const keepStill = (event: Event) => {
    if ((heldTouches.get(element.ownerDocument) ?? 0) > 0) event.preventDefault();
  };
  element.addEventListener('touchmove', keepStill, { passive: false, signal });
  // A long press asks for a menu, which would take the pointer away.
  element.addEventListener(
    'contextmenu',
    (event) => {
      if ((event as PointerEvent).pointerType === 'touch') event.preventDefault();
    },
    { signal },
  );
  return () => listeners.abort();
}
