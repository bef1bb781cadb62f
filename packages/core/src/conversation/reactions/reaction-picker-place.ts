/** The top left corner of the reaction picker, in pixels of the window. */
export interface PickerPlace {
  top: number;
  left: number;
}

const GAP = 5;
const MARGIN = 16;

// The size of the picker, including a margin to the edge of the window.
const PICKER_WIDTH = 336;
const PICKER_HEIGHT = 364;

/** Below the clicked button, but inside the window. */
export function reactionPickerPlace(
  anchor: { bottom: number; left: number },
  viewport: { width: number; height: number },
): PickerPlace {
  return {
    top: Math.min(anchor.bottom + GAP, viewport.height - PICKER_HEIGHT),
    left: Math.max(MARGIN, Math.min(anchor.left, viewport.width - PICKER_WIDTH)),
  };
}
