/** The key of the line between the shown and the hidden cards of a list. No card has it. */
export const DIVIDER_KEY = 'divider';
