type Press = Pick<Event, 'stopPropagation' | 'preventDefault'>;

/** Where words are typed on the canvas. A drag by a handle leaves the focus there, so that typing goes on after it. */
const TYPED_IN = '[contenteditable="true"], [contenteditable=""]';

/**
 * Takes a press on a handle of the Layer Bar. Preventing its default keeps the page from selecting words, but also the
 * focus where it was: the number box of a toolbar must let go of it, or it would go on taking the Delete and undo keys.
 */
export function takeHandlePress(event: Press, page: Pick<Document, 'activeElement'> = document): void {
  event.stopPropagation();
  event.preventDefault();
  const focused = page.activeElement as HTMLElement | null;
  if (!focused?.closest(TYPED_IN)) focused?.blur();
}

/** Keeps a press or a click on the bar from the layer and the canvas under it. */
export function keepOnBar(event: Pick<Event, 'stopPropagation'>): void {
  event.stopPropagation();
}
