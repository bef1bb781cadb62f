import type { BorderStyle, ImageLayer } from './layer';

export const BORDER_STYLE_OPTIONS: readonly { value: BorderStyle; label: string }[] = [
  { value: 'none', label: '無' },
  { value: 'solid', label: '實線' },
  { value: 'dashed', label: '虛線' },
  { value: 'dotted', label: '點線' },
];

export const BORDER_PRESET_COLOURS: readonly string[] = [
  '#000000',
  '#ffffff',
  '#ef4444',
  '#f97316',
  '#eab308',
  '#22c55e',
  '#3b82f6',
  '#8b5cf6',
  '#ec4899',
  '#6b7280',
];

export const BORDER_WIDTH_RANGE = { min: 1, max: 20 };

export interface ShownBorder {
  width: number;
  style: BorderStyle;
  color: string;
  radius: number;
}

/** The border in the form in which the canvas draws it. */
export function shownBorderOf(layer: ImageLayer): ShownBorder {
  const { borderWidth = 0, borderStyle = 'none', borderColor = '#000000', borderRadius = 0 } = layer;
  return {
    width: borderStyle === 'none' ? 0 : borderWidth,
    style: borderStyle,
    color: borderColor,
    radius: borderRadius,
  };
}

export interface BorderDash {
  /** The lengths of dashes and gaps. Empty for a solid line. */
  dash: readonly number[];
  cap: 'butt' | 'round';
}

/** A dot is a dash of length 0, whose round ends make it as wide as the line. */
export function borderDashOf(style: BorderStyle, width: number): BorderDash {
  if (style === 'dashed') return { dash: [2 * width, width], cap: 'butt' };
  if (style === 'dotted') return { dash: [0, 2 * width], cap: 'round' };
  return { dash: [], cap: 'butt' };
}

export type BorderSettings = Required<
  Pick<ImageLayer, 'borderWidth' | 'borderStyle' | 'borderColor' | 'borderRadius'>
>;

/** The layer, if it is a picture with any border setting, even if the border is not visible. */
export function layerWithBorder(layer: ImageLayer | null): ImageLayer | null {
  if (!layer) return null;
  const { borderWidth, borderStyle, borderColor, borderRadius } = layer;
  return (borderWidth ?? borderStyle ?? borderColor ?? borderRadius) === undefined ? null : layer;
}

/** The initial values of the border panel. */
export function borderSettingsOf(layer: ImageLayer): BorderSettings {
  const { borderWidth = 0, borderStyle = 'solid', borderColor = '#000000', borderRadius = 0 } = layer;
  return { borderWidth, borderStyle, borderColor, borderRadius };
}

export function borderRadiusMax({ width, height }: ImageLayer): number {
  return Math.floor(Math.max(width, height) / 2);
}
