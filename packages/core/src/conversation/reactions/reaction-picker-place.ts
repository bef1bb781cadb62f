/** The top left corner of the emoji picker, in pixels of the window. */
export interface PickerPlace {
  top: number;
  left: number;
}

const GAP = 5;
const MARGIN = 16;

// The picker's size with a margin to the window's edge.
const PICKER_WIDTH = 336;
const PICKER_HEIGHT = 364;

/** Under the pressed button, but inside the window. */
export function reactionPickerPlace(
  anchor: { bottom: number; left: number },
  viewport: { width: number; height: number },
): PickerPlace {
  return {
    top: Math.min(anchor.bottom + GAP, viewport.height - PICKER_HEIGHT),
    left: Math.max(MARGIN, Math.min(anchor.left, viewport.width - PICKER_WIDTH)),
  };
}
