import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';

/**
 * For the tool bar, which a new row gets only once it is made. It fades in, since that happens while the person types.
 */
export const BIRTH_FADE_CLASS = 'transition-opacity duration-300 ease-out starting:opacity-0';

/** What the tool bar offers in a box above the page's own. */
export const STEPS_ABOVE: readonly RowToolBarStep[] = ['history'];

/** For the page's own box, which the page closes itself. */
export const holdNoClose = (): void => {};
