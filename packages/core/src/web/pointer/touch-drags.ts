/** The number of fingers that are dragging something on each page. */
const touchDrags = new WeakMap<Document, number>();

const change = (page: Document, by: number) => touchDrags.set(page, (touchDrags.get(page) ?? 0) + by);

/** Must be called when a finger begins to drag something. Returns the function to call at the end. */
export function beginTouchDrag(page: Document): () => void {
  change(page, 1);
  return () => void change(page, -1);
}

/**
 * Prevents the page from scrolling while a finger drags something in the element. Call this before the touch begins,
 * because the browser ignores listeners that are added later. Returns the function that removes them.
 */
export function preventScrollInTouchDrags(element: HTMLElement): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const keepStill = (event: Event) => {
    if ((touchDrags.get(element.ownerDocument) ?? 0) > 0) event.preventDefault();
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
