/** An app's sidebar, the list beside its main area. */
export const APP_LIST_BACKGROUND = 'bg-surface-4';

/** An app's main area, and every part in it that covers the whole area with a ground of its own. */
export const APP_MAIN_BACKGROUND = 'bg-surface-3';

/** A section without a border that lies on the main area. */
export const APP_SECTION_BACKGROUND = 'bg-gray-100 dark:bg-surface-4';
