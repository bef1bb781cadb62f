/*
 * Answers the website addresses that have no content here with a titled placeholder page, and two
 * technical addresses with nothing.
 */
import { defineFeature } from '../../kit/feature';
import { openRoute } from '../../kit/serve';
import { sitePage } from '../../shared/site-page';

/**
 * Each entry becomes an open GET route, so a new page needs only a path and a title.
 */
const PAGES: Record<string, string> = {
  '/': 'Velmora',
  '/download': '下載 Velmora',
  '/privacy-policy': '隱私權政策',
  '/terms-and-conditions': '服務條款',
  '/docs': '使用說明',
  '/pricing': '方案與價格',
  '/subscription': '管理方案',
  '/settings/conversation': '對話設定',
  '/admin': '管理後台',
};

export default defineFeature({
  routes: [
    openRoute('GET', '/up', () => undefined),
    // A browser asks for it by itself wherever a response names no icon.
    openRoute('GET', '/favicon.ico', () => undefined),
    ...Object.entries(PAGES).map(([path, title]) =>
      openRoute('GET', path, () => sitePage(title, '<p>這是練習用的網站，這一頁沒有內容。</p>')),
    ),
  ],
});
