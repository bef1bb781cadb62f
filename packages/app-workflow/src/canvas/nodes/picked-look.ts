/** Every picked card and note wears this ring, on top of what the run drew. */
export const PICKED_CLASS = 'ring-6 ring-primary-200 dark:ring-primary-700';
