/** Stands for the title of a page that has none. */
export const UNTITLED_PAGE_TITLE = 'Untitled';
