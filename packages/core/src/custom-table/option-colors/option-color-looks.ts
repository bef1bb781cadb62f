/*
 * Maps each option colour to the CSS classes for pills, swatches, cards and fades. The records are
 * keyed by `OptionColor`, so a colour added to the list in `option-colors.ts` does not compile
 * until it has classes here. That file imports values from this one, so the import here must stay
 * type-only to avoid a cycle at run time.
 */
import type { OptionColor } from './option-colors';

export const OPTION_COLOR_PILL_CLASSES: Record<OptionColor, string> = {
  pink: 'bg-petal-pink-wash text-ink',
  orange: 'bg-petal-orange-wash text-ink',
  green: 'bg-petal-green-wash text-ink',
  blue: 'bg-petal-blue-wash text-ink',
  purple: 'bg-petal-purple-wash text-ink',
};
/**
 * `optionPillClassOf` uses this when `optionColorOf` returns null.
 */
export const OPTION_COLOR_PILL_PLAIN = 'bg-surface-press text-ink';

/** The sample of a colour in the colour picker. */
export const OPTION_COLOR_SWATCH_CLASSES: Record<OptionColor, string> = {
  pink: 'border-transparent bg-petal-pink',
  orange: 'border-transparent bg-petal-orange',
  green: 'border-transparent bg-petal-green',
  blue: 'border-transparent bg-petal-blue',
  purple: 'border-transparent bg-petal-purple',
};
export const OPTION_COLOR_SWATCH_PLAIN = 'border-edge bg-surface-3';

/**
 * A changed background here needs the same change in `OPTION_COLOR_FADE_CLASSES`.
 */
export const OPTION_COLOR_CARD_CLASSES: Record<OptionColor, string> = {
  pink: 'border-petal-pink/40 bg-petal-pink-wash',
  orange: 'border-petal-orange/40 bg-petal-orange-wash',
  green: 'border-petal-green/40 bg-petal-green-wash',
  blue: 'border-petal-blue/40 bg-petal-blue-wash',
  purple: 'border-petal-purple/40 bg-petal-purple-wash',
};
export const OPTION_COLOR_CARD_PLAIN = 'border-line bg-surface-2';

/** The colour into which the last line of a card fades. It equals the background of the card. */
export const OPTION_COLOR_FADE_CLASSES: Record<OptionColor, string> = {
  pink: 'from-petal-pink-wash',
  orange: 'from-petal-orange-wash',
  green: 'from-petal-green-wash',
  blue: 'from-petal-blue-wash',
  purple: 'from-petal-purple-wash',
};
