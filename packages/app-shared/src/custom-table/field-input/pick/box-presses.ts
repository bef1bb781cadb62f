/** The event with which Radix reports a press or a focus outside a popup. */
type OutsideEvent = CustomEvent<{ originalEvent: PointerEvent | FocusEvent }>;

export interface BoxPresses {
  /** Must be called at each press in the input, before any other handler. */
  pressed(): void;
  /** Returns whether the list must stay open, because the event belongs to the input itself. */
  keepsList(event: OutsideEvent, box: Element | null): boolean;
}

/**
 * An input opens a list, and everything outside the list closes it, except the use of the input itself. A press on text
 * in the input first moves the focus to a focusable element around it, such as a grid cell or a dialog, and then back
 * to the input. This must not close the list either.
 */
export function createBoxPresses(): BoxPresses {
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
