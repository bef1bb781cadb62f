import { readRootFontSize } from './read-root-font-size';

const GAP = 8;
/** The theme's `--spacing-title-bar`. The title bar covers every popup. */
const TITLE_BAR_REM = 2;

/** The minimum distance of a popup from the edges of the window, for Radix's `collisionPadding`. */
export function windowPadding() {
  return { top: TITLE_BAR_REM * readRootFontSize() + GAP, right: GAP, bottom: GAP, left: GAP };
}
