import { BORDER_PRESET_COLOURS } from './picture-border';

/** Those of a border, so that a line drawn beside one can match it. */
export const BRUSH_PRESET_COLOURS = BORDER_PRESET_COLOURS;

const BRUSH_SIZES = { min: 1, max: 200 };
const ERASER_SIZES = { min: 5, max: 200 };

export function brushSizeRange(isEraser: boolean): { min: number; max: number } {
  return isEraser ? ERASER_SIZES : BRUSH_SIZES;
}

const SMALLEST_DOT = 4;
const LARGEST_DOT = 24;

/** The diameter of the dot that stands for a size. Small sizes differ by more than large ones, as they do in use. */
export function brushPreviewSize(size: number): number {
  const share = Math.sqrt(Math.min(1, size / BRUSH_SIZES.max));
  return Math.round(SMALLEST_DOT + (LARGEST_DOT - SMALLEST_DOT) * share);
}
