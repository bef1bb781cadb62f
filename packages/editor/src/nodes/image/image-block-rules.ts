import { knownValueOf } from '@velmora/core/value/known-value-of';

export const IMAGE_ALIGNS = ['left', 'center', 'right'] as const;
export type ImageAlign = (typeof IMAGE_ALIGNS)[number];

export const DEFAULT_IMAGE_ALIGN: ImageAlign = 'center';

export type ImageSide = 'left' | 'right';

export function toImageAlign(value: unknown): ImageAlign {
  return knownValueOf(value, IMAGE_ALIGNS) ?? DEFAULT_IMAGE_ALIGN;
}

/** The minimum wins when the maximum lies under it. */
export function clampWidth(px: number, min: number, max: number): number {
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

/** A width in whole pixels. One in any other unit, such as the 100% of many web pages, counts as none. */
export function parseWidth(raw: string | null | undefined): number | null {
  const digits = /^\s*(\d+)(?:\.\d*)?(?:px)?\s*$/i.exec(raw ?? '')?.[1];
  return digits === undefined ? null : Number(digits);
}
