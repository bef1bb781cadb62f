import { knownValueOf } from '@velmora/core/value/known-value-of';

export const IMAGE_ALIGNS = ['left', 'center', 'right'] as const;
export type ImageAlign = (typeof IMAGE_ALIGNS)[number];

export const DEFAULT_IMAGE_ALIGN: ImageAlign = 'center';

export type ImageSide = 'left' | 'right';

export function toImageAlign(value: unknown): ImageAlign {
  return knownValueOf(value, IMAGE_ALIGNS) ?? DEFAULT_IMAGE_ALIGN;
}

/** If the maximum is smaller than the minimum, returns the minimum. */
function clampWidth(px: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, Math.round(px)));
}

export function widthFromDrag(
  startWidth: number,
  deltaX: number,
  side: ImageSide,
  min: number,
  max: number,
): number {
  return clampWidth(side === 'right' ? startWidth + deltaX : startWidth - deltaX, min, max);
}

/** Returns a width in whole pixels. A width in another unit, such as the 100% on many web pages, is ignored. */
export function parseWidth(raw: string | null | undefined): number | null {
  const digits = /^\s*(\d+)(?:\.\d*)?(?:px)?\s*$/i.exec(raw ?? '')?.[1];
  return digits === undefined ? null : Number(digits);
}
