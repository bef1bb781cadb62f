import { settingsAboutLinks, type AboutLink } from '../settings/about-links';

export const USER_MENU_MORE_TITLE = '更多內容';

/** The page of the site for downloading the desktop program and the app for phones. */
export const DOWNLOAD_PAGE_LINK: AboutLink = { label: '下載', path: '/download' };

/** Pages of the site, which open in the browser of the device. */
export function userMenuMoreLinks({ isSuperAdmin }: { isSuperAdmin: boolean }): AboutLink[] {
  return [DOWNLOAD_PAGE_LINK, ...settingsAboutLinks({ isSuperAdmin, appStoreRules: false })];
}
