/*
 * Checks which about links remain under app store rules, and how their queries are written into
 * paths.
 */
import { expect, test } from 'vitest';
import { aboutLinkPath, settingsAboutLinks } from './about-links';

test('under the rules of an app store, no link leads to a purchase, and policy pages have no link to the home page', () => {
  const links = settingsAboutLinks({ isSuperAdmin: true, appStoreRules: true });
  expect(links.map(aboutLinkPath)).toEqual([
    '/privacy-policy?view=app',
    '/terms-and-conditions?view=app',
    '/admin',
  ]);
  // An empty query must not leave a bare question mark.
  expect(aboutLinkPath({ label: '', path: '/docs', query: {} })).toBe('/docs');
});
