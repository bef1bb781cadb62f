import { clamp } from './geometry';

const MAX_PART_OF_PICTURE = 6;
const BRUSH_PART_OF_PICTURE = 40;
const ERASER_PART_OF_PICTURE = 30;
const MIN_TOOL_SIZE = 2;

export interface ToolSizes {
  min: number;
  max: number;
  /** The initial sizes of the two tools. */
  brush: number;
  eraser: number;
}

/** The sizes depend on the longer side, so that a tool covers the same share of every picture. */
export function toolSizesFor(width: number, height: number): ToolSizes {
  const longer = Math.max(width, height, 1);
  const share = (part: number, least: number, most: number) => clamp(least, Math.round(longer / part), most);
  return {
    min: MIN_TOOL_SIZE,
    max: share(MAX_PART_OF_PICTURE, 60, 1200),
    brush: share(BRUSH_PART_OF_PICTURE, 6, 200),
    eraser: share(ERASER_PART_OF_PICTURE, 8, 260),
  };
}

export function clampedToolSize(next: number, max: number): number {
  return clamp(MIN_TOOL_SIZE, next, max);
}
