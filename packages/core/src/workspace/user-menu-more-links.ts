import { settingsAboutLinks, type AboutLink } from '../settings/about-links';

export const USER_MENU_MORE_TITLE = '更多內容';

/** The site's page that offers the desktop program and the phone app. */
export const DOWNLOAD_PAGE_LINK: AboutLink = { label: '下載', path: '/download' };

/** Pages of the site, which open in the device's own browser. */
export function userMenuMoreLinks({ isSuperAdmin }: { isSuperAdmin: boolean }): AboutLink[] {
  return [DOWNLOAD_PAGE_LINK, ...settingsAboutLinks({ isSuperAdmin, appStoreRules: false })];
}
