import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';

/**
 * The style of the toolbar, which a new row gets when it is first saved. It fades in, because the person is typing
 * then.
 */
export const FIRST_SAVE_FADE_CLASS = 'transition-opacity duration-300 ease-out starting:opacity-0';

/** The toolbar buttons for a row that was opened from another row. */
export const LINKED_ROW_STEPS: readonly RowToolBarStep[] = ['history'];
