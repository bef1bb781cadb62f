import { heldBetween } from './geometry';
import { BORDER_PRESET_COLOURS } from './image-layer-rules';

/** Those of a border, so that a line drawn beside one can match it. */
export const BRUSH_PRESET_COLOURS = BORDER_PRESET_COLOURS;

const BRUSH_SIZES = { min: 1, max: 200 };
const ERASER_SIZES = { min: 5, max: 200 };

export function brushSizeRange(isEraser: boolean): { min: number; max: number } {
  return isEraser ? ERASER_SIZES : BRUSH_SIZES;
}

const LARGEST_DOT = 24;

/** The diameter of the dot that stands for a size: small sizes differ by more than large ones. */
export function brushPreviewSize(size: number): number {
  const share = Math.sqrt(size / BRUSH_SIZES.max);
  return heldBetween(2, Math.round(LARGEST_DOT * share), LARGEST_DOT);
}
