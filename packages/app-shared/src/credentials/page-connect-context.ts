import { createContext, useContext } from 'react';

/**
 * Where an account or a page is connected. That needs the person signed in to the site in a browser, so a client
 * outside the site's own pages opens the matching page there ("site-page") in place of a dialog of its own.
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
