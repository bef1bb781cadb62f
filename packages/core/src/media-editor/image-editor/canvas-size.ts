import { heldBetween, type Size } from './geometry';

export const NEW_CANVAS: Size = { width: 500, height: 500 };
export const MIN_CANVAS_SIZE = 100;
/** The most that can be typed. A drag of a handle may go further, and so may a picture that was opened. */
export const MAX_CANVAS_SIZE = 5000;

export type AspectRatioMode = 'current' | 'free' | '1:1' | '4:3' | '3:4' | '16:9' | '9:16';

/** The toolbar shows 「目前比例」 for "current", which is none of the choices. */
export const ASPECT_RATIO_OPTIONS: readonly { value: AspectRatioMode; label: string }[] = [
  { value: 'free', label: '自由比例' },
  { value: '1:1', label: '1:1' },
  { value: '4:3', label: '4:3' },
  { value: '3:4', label: '3:4' },
  { value: '16:9', label: '16:9' },
  { value: '9:16', label: '9:16' },
];

/**
 * Width over height, or null when the shape is free. That includes "current". If it kept the shape, it would lose it
 * while 1200 is typed: at 120, the height of a wide canvas would be raised to the least that is allowed.
 */
export function effectiveAspectRatio(mode: AspectRatioMode): number | null {
  const [width, height] = mode.split(':').map(Number);
  return width && height ? width / height : null;
}

/** The longer side stays as long as it is, so that going from one shape to another and back changes nothing. */
export function sizeForAspectRatio(size: Size, mode: AspectRatioMode): Size {
  const ratio = effectiveAspectRatio(mode);
  if (ratio === null) return size;
  const longer = Math.max(size.width, size.height, MIN_CANVAS_SIZE * Math.max(ratio, 1 / ratio));
  return {
    width: Math.round(longer * Math.min(1, ratio)),
    height: Math.round(longer / Math.max(1, ratio)),
  };
}

export function clampSize(side: number): number {
  return heldBetween(MIN_CANVAS_SIZE, side, MAX_CANVAS_SIZE);
}

/** Null when the text names no side that a canvas can have. */
export function typedCanvasSize(
  text: string,
  dimension: keyof Size,
  mode: AspectRatioMode,
  size: Size,
): Size | null {
  const typed = leadingNumberOf(text);
  if (typed === null || typed < MIN_CANVAS_SIZE) return null;
  const side = clampSize(typed);
  const ratio = effectiveAspectRatio(mode);
  if (ratio === null) return { ...size, [dimension]: side };
  return dimension === 'width'
    ? { width: side, height: clampSize(Math.round(side / ratio)) }
    : { width: clampSize(Math.round(side * ratio)), height: side };
}

export const ZOOM_RANGE = { min: 10, max: 200 };

/** Null when the text reads as no zoom, or as one that is still being typed. */
export function typedZoom(text: string): number | null {
  const zoom = leadingNumberOf(text);
  return zoom === null || zoom < ZOOM_RANGE.min ? null : Math.min(zoom, ZOOM_RANGE.max);
}

/** What the lists, panels and bars take of the window beside and above the paper. */
const ROOM_AROUND_PAPER: Size = { width: 420, height: 200 };

/** The zoom at which a picture fits the window, never larger than its own size. */
export function fittedZoom(
  innerWidth: number,
  innerHeight: number,
  pictureWidth: number,
  pictureHeight: number,
): number {
  const fit = Math.min(
    (innerWidth - ROOM_AROUND_PAPER.width) / pictureWidth,
    (innerHeight - ROOM_AROUND_PAPER.height) / pictureHeight,
  );
  return heldBetween(ZOOM_RANGE.min, Math.floor(fit * 100), 100);
}

/** Window pixels for each canvas unit. */
export function viewportScaleOf(canvasZoom: number): number {
  return canvasZoom / 100;
}

/** The whole number that a typed text begins with. Digits of an input method may be full width. */
export function leadingNumberOf(text: string): number | null {
  const number = Number.parseInt(text.normalize('NFKC'), 10);
  return Number.isNaN(number) ? null : number;
}
