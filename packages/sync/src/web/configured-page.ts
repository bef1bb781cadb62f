import { createPageParts } from './page-parts';

const page = createPageParts();

export const configurePageChatBackground = page.configure;
/** Fails until the client has set the parts. So do the functions below, except `pageAlertsHere`. */
export const pageParts = page.parts;
export const pageTokenSource = () => page.parts().tokens;
export const pageFetch = () => page.parts().fetch;
export const pageSiteAddress = () => page.parts().siteAddress;
export const pageAlertsHere = page.alertsHere;
