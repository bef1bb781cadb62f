import type { Point, Size } from '../../desktop-shell/desktop-shell';
import type { PageView } from '../tab-page/page-view';

interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

export interface ArrowColours {
  readonly color: Rgba;
  readonly outlineColor: Rgba;
}

/** The theme's primary colour, made more vivid so that it stands out on any website. */
const PRIMARY = { r: 0, g: 150, b: 170 };
const WHITE = { r: 255, g: 255, b: 255, a: 1 };
const NO_FILL = { r: 0, g: 0, b: 0, a: 0 };

export const NORMAL_ARROW: ArrowColours = { color: { ...PRIMARY, a: 1 }, outlineColor: WHITE };
/** Shows a click. */
export const PULSE_ARROW: ArrowColours = { color: WHITE, outlineColor: { ...PRIMARY, a: 1 } };

/** The arrow's corners, relative to its tip: the tip, one wing, the notch and the other wing. */
const ARROW_CORNERS = [
  [0, 0],
  [22, 14],
  [11, 16],
  [5, 26],
] as const;

/**
 * The page's zoom changes the arrow's position, but not its size. Chrome multiplies a quad by the screen's scale twice,
 * so this divides by it once.
 */
export function arrowQuad(tip: Point, { zoom, scale }: Pick<PageView, 'zoom' | 'scale'>): number[] {
  return ARROW_CORNERS.flatMap(([x, y]) => [(tip.x * zoom + x) / scale, (tip.y * zoom + y) / scale]);
}

export const FRAME_RINGS = 4;
const OUTER_INSET = 1;
const RING_STEP = 2;
const BREATH_MS = 2_400;
const WEAKEST_GLOW = 0.45;

/** The glow begins at its full strength of 1 and swings down and up again with each breath. */
export function glowStrengthAt(msSinceStart: number): number {
  const breath = (1 + Math.cos((2 * Math.PI * msSinceStart) / BREATH_MS)) / 2;
  return WEAKEST_GLOW + (1 - WEAKEST_GLOW) * breath;
}

/** Ring 0 is the outermost and the strongest. Chrome shows an opacity in 255 steps. */
export function ringOutline(ring: number, strength: number): Rgba {
  const fading = (1 - ring / FRAME_RINGS) ** 2;
  return { ...PRIMARY, a: Math.round(fading * strength * 255) / 255 };
}

/** A ring as Chrome's "hinge": the one rectangle of the overlay that stays while the page moves. */
export function ringHinge(ring: number, { width, height }: Size, outlineColor: Rgba) {
  const inset = OUTER_INSET + ring * RING_STEP;
  const rect = { x: inset, y: inset, width: width - 2 * inset, height: height - 2 * inset };
  return { rect, contentColor: NO_FILL, outlineColor };
}
