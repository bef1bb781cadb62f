/** The height of the Title Bar in CSS pixels. Must be the same as `--spacing-title-bar` in the pages' theme. */
export const TITLE_BAR_HEIGHT = 32;
