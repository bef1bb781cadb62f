import { expect, test } from 'vitest';
import { aboutLinkPath, settingsAboutLinks } from './about-links';

test('under app-store rules no link leads to a purchase and the policies open without the way home', () => {
  const links = settingsAboutLinks({ isSuperAdmin: true, appStoreRules: true });
  expect(links.map(aboutLinkPath)).toEqual([
    '/privacy-policy?view=app',
    '/terms-and-conditions?view=app',
    '/admin',
  ]);
  expect(aboutLinkPath({ label: '', path: '/docs', query: {} })).toBe('/docs');
});
