import { readRootFontSize } from './read-root-font-size';

const GAP = 8;
/** The theme's `--spacing-title-bar`. The title bar lies over every floating box. */
const TITLE_BAR_REM = 2;

/** How far a floating box stays from each edge of the window, for Radix's `collisionPadding`. */
export function windowPadding() {
  return { top: TITLE_BAR_REM * readRootFontSize() + GAP, right: GAP, bottom: GAP, left: GAP };
}
