type Press = Pick<Event, 'stopPropagation' | 'preventDefault'>;

/**
 * The elements in which text is edited on the canvas. Dragging a handle keeps the focus there, so that the person can
 * continue typing.
 */
const TYPED_IN = '[contenteditable="true"], [contenteditable=""]';

/**
 * Called when a handle of the Layer Bar is pressed. Preventing the default keeps the browser from selecting text, but
 * also from moving the focus. A number input in the toolbar must lose it, or it would still receive the Delete and undo
 * keys.
 */
export function takeHandlePress(event: Press, page: Pick<Document, 'activeElement'> = document): void {
  event.stopPropagation();
  event.preventDefault();
  const focused = page.activeElement as HTMLElement | null;
  if (!focused?.closest(TYPED_IN)) focused?.blur();
}

/** Keeps clicks on the bar from reaching the layer and the canvas below it. */
export function keepOnBar(event: Pick<Event, 'stopPropagation'>): void {
  event.stopPropagation();
}
