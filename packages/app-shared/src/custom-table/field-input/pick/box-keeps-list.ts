/** How Radix tells of a press or a focus outside a popup. */
type OutsideEvent = CustomEvent<{ originalEvent: PointerEvent | FocusEvent }>;

export interface BoxPresses {
  /** To call at each press in the box, before anything else hears it. */
  pressed(): void;
  /** Whether the list stays open, as the box itself is in use. */
  keepsList(event: OutsideEvent, box: Element | null): boolean;
}

/**
 * Tells what happens in a box from what happens outside it, for the list that the box has opened. A press on words
 * in the box gives the focus to the nearest element around them that takes it, such as a grid cell or a dialog, and
 * only then does the box take it back. That one move must not close the list.
 */
export function boxKeepsList(): BoxPresses {
  let isPressed = false;
  return {
    pressed() {
      isPressed = true;
    },
    keepsList({ target, detail: { originalEvent } }, box) {
      if (!box || !(target instanceof Node)) return false;
      const isInBox = box.contains(target);
      const isFocus = originalEvent instanceof FocusEvent;
      const isMoveAroundBox = isFocus && isPressed && target.contains(box);
      if (isFocus || !isInBox) isPressed = false;
      return isInBox || isMoveAroundBox;
    },
  };
}
