/** The ring around selected cards and notes. It is added to the colours of the run. */
export const PICKED_CLASS = 'ring-6 ring-primary-200 dark:ring-primary-700';
