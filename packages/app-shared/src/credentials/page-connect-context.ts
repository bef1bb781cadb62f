import { createContext, useContext } from 'react';

/**
 * Where an account or a page is connected. The person must be signed in to the site in a browser, so a client that does
 * not run on the site's own pages opens the site's page for it ("site-page") instead of its own dialog.
 */
export type PageConnect = 'site-page' | 'connect-dialog';

export const PageConnectContext = createContext<PageConnect | null>(null);

export function usePageConnect(): PageConnect {
  const pageConnect = useContext(PageConnectContext);
  if (pageConnect === null) {
    throw new Error(
      'The client that draws the 設定頁 must provide PageConnectContext: what 「＋ 連結粉專」 opens.',
    );
  }
  return pageConnect;
}
