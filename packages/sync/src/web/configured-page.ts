import { createPageParts } from './page-parts';

const page = createPageParts();

export const configurePageChatBackground = page.configure;
/** Fails, as the getters below do, while the client has handed no parts. */
export const pageParts = page.parts;
export const pageTokenSource = () => page.parts().tokens;
export const pageFetch = () => page.parts().fetch;
export const pageSiteAddress = () => page.parts().siteAddress;
export const pageBringToFront = () => page.parts().bringToFront();
export const pageAlertsHere = page.alertsHere;
