import { BORDER_PRESET_COLOURS } from './picture-border';

/** The same colours as for borders, so that lines can match them. */
export const BRUSH_PRESET_COLOURS = BORDER_PRESET_COLOURS;

const BRUSH_SIZES = { min: 1, max: 200 };
const ERASER_SIZES = { min: 5, max: 200 };

export function brushSizeRange(isEraser: boolean): { min: number; max: number } {
  return isEraser ? ERASER_SIZES : BRUSH_SIZES;
}

const SMALLEST_DOT = 4;
const LARGEST_DOT = 24;

/**
 * The diameter of the dot that represents a size. The differences are larger between small sizes, because they are more
 * noticeable there.
 */
export function brushPreviewSize(size: number): number {
  const share = Math.sqrt(Math.min(1, size / BRUSH_SIZES.max));
  return Math.round(SMALLEST_DOT + (LARGEST_DOT - SMALLEST_DOT) * share);
}
