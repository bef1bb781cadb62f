import { clamp, type Size } from './geometry';

export const NEW_CANVAS: Size = { width: 500, height: 500 };
export const MIN_CANVAS_SIZE = 100;
/** The largest size that can be typed. Dragging a handle or opening a picture can give a larger canvas. */
export const MAX_CANVAS_SIZE = 5000;

export type AspectRatioMode = 'current' | 'free' | '1:1' | '4:3' | '3:4' | '16:9' | '9:16';

/** "current" is not an option here. The toolbar shows it as 「目前比例」. */
export const ASPECT_RATIO_OPTIONS: readonly { value: AspectRatioMode; label: string }[] = [
  { value: 'free', label: '自由比例' },
  { value: '1:1', label: '1:1' },
  { value: '4:3', label: '4:3' },
  { value: '3:4', label: '3:4' },
  { value: '16:9', label: '16:9' },
  { value: '9:16', label: '9:16' },
];

/**
 * Width divided by height. Null if a new width does not change the height. That is also so for "current": while a
 * person types 1200, the width is 120 for a moment, and a height that followed it would be raised to the minimum and
 * lose the proportions.
 */
export function effectiveAspectRatio(mode: AspectRatioMode): number | null {
  const [width, height] = mode.split(':').map(Number);
  return width && height ? width / height : null;
}

/** Keeps the length of the longer side, so that changing the proportions and back changes nothing. */
export function sizeForAspectRatio(size: Size, mode: AspectRatioMode): Size {
  const ratio = effectiveAspectRatio(mode);
  if (ratio === null) return size;
  const longer = Math.max(size.width, size.height, MIN_CANVAS_SIZE * Math.max(ratio, 1 / ratio));
  return {
    width: Math.round(longer * Math.min(1, ratio)),
    height: Math.round(longer / Math.max(1, ratio)),
  };
}

function clampSize(side: number): number {
  return clamp(MIN_CANVAS_SIZE, side, MAX_CANVAS_SIZE);
}

/** Null if the text is not a valid size. */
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

/** Null if the text is not a valid zoom, or may still be incomplete. */
export function typedZoom(text: string): number | null {
  const zoom = leadingNumberOf(text);
  return zoom === null || zoom < ZOOM_RANGE.min ? null : Math.min(zoom, ZOOM_RANGE.max);
}

/** The space in the window that lists, panels and bars need beside and above the canvas. */
const ROOM_AROUND_CANVAS: Size = { width: 484, height: 200 };

/** The zoom at which a picture fits into the window, at most 100%. */
export function fittedZoom(
  innerWidth: number,
  innerHeight: number,
  pictureWidth: number,
  pictureHeight: number,
): number {
  const fit = Math.min(
    (innerWidth - ROOM_AROUND_CANVAS.width) / pictureWidth,
    (innerHeight - ROOM_AROUND_CANVAS.height) / pictureHeight,
  );
  return clamp(ZOOM_RANGE.min, Math.floor(fit * 100), 100);
}

/** The number of screen pixels per canvas unit. */
export function viewportScaleOf(canvasZoom: number): number {
  return canvasZoom / 100;
}

/** The whole number at the start of a typed text. Input methods may type full-width digits. */
export function leadingNumberOf(text: string): number | null {
  const number = Number.parseInt(text.normalize('NFKC'), 10);
  return Number.isNaN(number) ? null : number;
}
