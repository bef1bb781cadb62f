/**
 * Gives a page with a missing or empty title a visible name.
 */
export const UNTITLED_PAGE_TITLE = 'Untitled';

export const shownPageTitle = (title: string | null | undefined) => title || UNTITLED_PAGE_TITLE;
