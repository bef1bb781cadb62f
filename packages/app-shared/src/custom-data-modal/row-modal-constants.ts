import type { RowToolBarStep } from '@velmora/core/custom-data/row/row-steps';

/** On the tool bar that a new row gets as it is made. It fades in, so the box does not flinch at a key press. */
export const BIRTH_FADE_CLASS = 'transition-opacity duration-300 ease-out starting:opacity-0';

/** What the tool bar offers in a box above the page's own. */
export const STEPS_ABOVE: readonly RowToolBarStep[] = ['history'];

/** For the page's own box, which the page closes itself. */
export const holdNoClose = (): void => {};
