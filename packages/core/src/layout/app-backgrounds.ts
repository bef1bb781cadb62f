/** An app's sidebar, the list beside its main area. */
export const APP_LIST_BACKGROUND = 'bg-surface-4';

/** An app's main area, and every component that covers the whole of it. */
export const APP_MAIN_BACKGROUND = 'bg-surface-3';

/** A section without a border that lies on the main area. */
export const APP_SECTION_BACKGROUND = 'bg-gray-100 dark:bg-surface-4';
