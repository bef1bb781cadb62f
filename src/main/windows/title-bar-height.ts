/** The drawn Title Bar in page pixels: `--spacing-title-bar` of the pages' theme. */
export const TITLE_BAR_HEIGHT = 32;
