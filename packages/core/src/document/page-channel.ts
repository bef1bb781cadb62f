/** The presence channel for everybody who has the page open. */
export const pageChannelName = (pageId: string): string => `document.page.${pageId}`;

/** The event that contains a change of the body, in `payload`. */
export const PAGE_UPDATED = '.page.updated';
