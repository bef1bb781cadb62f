/** A page of the site that is linked in the settings or in the user menu. */
export interface AboutLink {
  label: string;
  path: string;
  query?: Record<string, string>;
}

export const SETTINGS_ABOUT_TITLE = '關於';

export const ABOUT_PAGES = [
  { label: '隱私權政策', path: '/privacy-policy', leadsToAPurchase: false, hidesHomeLink: true },
  { label: '服務條款', path: '/terms-and-conditions', leadsToAPurchase: false, hidesHomeLink: true },
  { label: '使用說明', path: '/docs', leadsToAPurchase: true, hidesHomeLink: false },
  { label: '會員方案', path: '/pricing', leadsToAPurchase: true, hidesHomeLink: false },
] as const;

export const ADMIN_PANEL: AboutLink = { label: '管理後台', path: '/admin' };

/** Tells the site to show a policy page without the link to its home page. */
export const OPENED_FROM_THE_APP = { view: 'app' } as const;

export interface AboutLinksOptions {
  isSuperAdmin: boolean;
  /** Whether the client sells paid plans through an app store. It must then not link to other ways of buying. */
  appStoreRules: boolean;
}

export function settingsAboutLinks({ isSuperAdmin, appStoreRules }: AboutLinksOptions): AboutLink[] {
  const links = ABOUT_PAGES.filter((page) => !(appStoreRules && page.leadsToAPurchase)).map(
    ({ label, path, hidesHomeLink }): AboutLink =>
      appStoreRules && hidesHomeLink ? { label, path, query: OPENED_FROM_THE_APP } : { label, path },
  );
  return isSuperAdmin ? [...links, ADMIN_PANEL] : links;
}

export function aboutLinkPath({ path, query }: AboutLink): string {
  const written = new URLSearchParams(query).toString();
  return written ? `${path}?${written}` : path;
}
