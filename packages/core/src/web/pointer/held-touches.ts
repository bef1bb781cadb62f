/** The number of touches on each page that are being followed. */
const heldTouches = new WeakMap<Document, number>();

const change = (page: Document, by: number) => heldTouches.set(page, (heldTouches.get(page) ?? 0) + by);

/** Marks that a touch is being followed. Returns the function that ends this. */
export function holdTouchedPage(page: Document): () => void {
  change(page, 1);
  return () => void change(page, -1);
}

/**
 * Prevents the page from scrolling while a finger drags something in the element. Call this before the touch begins,
 * because the browser ignores listeners that are added later. Returns the function that removes them.
 */
export function keepThePageUnderHeldTouches(element: HTMLElement): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const keepStill = (event: Event) => {
    if ((heldTouches.get(element.ownerDocument) ?? 0) > 0) event.preventDefault();
  };
  element.addEventListener('touchmove', keepStill, { passive: false, signal });
  // A long touch would open the context menu, which would end the drag.
  element.addEventListener(
    'contextmenu',
    (event) => {
      if ((event as PointerEvent).pointerType === 'touch') event.preventDefault();
    },
    { signal },
  );
  return () => listeners.abort();
}
