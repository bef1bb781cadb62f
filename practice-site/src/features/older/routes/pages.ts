/*
 * Serves the public pages, an empty 204 at `/up` and the people's pictures, all without a sign-in.
 * The pages differ only in path and title, so a new entry in PAGES is enough to add one.
 */
import { refusal, type Route } from '../route';
import { escapeHtml, sitePage } from './site-page';

const PAGES: Record<string, string> = {
  '/': 'Velmora',
  '/download': '下載 Velmora',
  '/privacy-policy': '隱私權政策',
  '/terms-and-conditions': '服務條款',
  '/docs': '使用說明',
  '/pricing': '方案與價格',
  '/admin': '管理後台',
};

export const pageRoutes: Route[] = [
  { method: 'GET', path: '/up', open: true, answer: () => ({ status: 204 }) },
  ...Object.entries(PAGES).map(([path, title]): Route => ({
    method: 'GET',
    path,
    open: true,
    answer: () => ({ text: sitePage(title, '<p>這是練習用的網站，這一頁沒有內容。</p>') }),
  })),
  {
    method: 'GET',
    path: '/media/:name',
    open: true,
    answer({ parts }, site) {
      // Only a picture name that some person's row holds is answered. The SVG is drawn from that
      // person's name on each request.
      const person = site.tables.people.all().find((each) => each.picture === parts.name);
      if (!person) return refusal(404, 'Not Found');
      return {
        headers: { 'content-type': 'image/svg+xml', 'cache-control': 'no-cache' },
        text: portrait(person.name),
      };
    },
  },
];

/** A picture of somebody: the last character of the name on a ground of their own. */
function portrait(name: string): string {
  // The same name keeps its hue: 'AB' gives 65 + 66 = 131, and the remainder keeps longer sums
  // below 360.
  const hue = [...name].reduce((sum, character) => sum + character.codePointAt(0)!, 0) % 360;
  // Escaped because a last character such as < or & would break the SVG.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="oklch(.6 .09 ${hue})"/><text x="48" y="63" text-anchor="middle" font-family="sans-serif" font-size="44" fill="#fff">${escapeHtml(name.slice(-1))}</text></svg>`;
}
