/** The key of the line between the shown and the hidden fields in a list. No field has this key. */
export const DIVIDER_KEY = 'divider';
