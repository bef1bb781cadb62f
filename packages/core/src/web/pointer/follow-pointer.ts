/** A `mousedown` has no `pointerId`, and comes from a mouse or a pen. */
export type PointerPress = Partial<Pick<PointerEvent, 'pointerId'>>;

export interface PointerFollower {
  onMove(event: PointerEvent): void;
  onRelease(event: PointerEvent): void;
  /** The browser uses the pointer for something else, such as scrolling with a finger. */
  onCancel(event: PointerEvent): void;
}

/**
 * Follows a pressed pointer over the whole window until it is released. Use it for every drag that is not one of the
 * browser's own. Returns the function that ends it early, after which nothing is called.
 */
export function followPointer(
  { pointerId }: PointerPress,
  { onMove, onRelease, onCancel }: PointerFollower,
  target: EventTarget = window,
): () => void {
  const listening = new AbortController();
  const listen = (type: string, handle: (event: PointerEvent) => void) =>
    target.addEventListener(
      type,
      (event) => {
        const pointer = event as PointerEvent;
        if (pointerId === undefined ? pointer.pointerType !== 'touch' : pointer.pointerId === pointerId)
          handle(pointer);
      },
      { signal: listening.signal },
    );
  const endWith = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
    listening.abort();
    handle(event);
  };
  const release = endWith(onRelease);
  // If the release was not reported, for example because of a system menu, the next move has no button.
  listen('pointermove', (event) => (event.buttons === 0 ? release(event) : onMove(event)));
  listen('pointerup', release);
  listen('pointercancel', endWith(onCancel));
  return () => listening.abort();
}
