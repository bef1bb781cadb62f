/*
 * Checks where a link ends up in an installed client: inside the app, in the browser, with an app
 * of the device, or nowhere. Each of the three ways to open is replaced by a function that notes
 * its name and the address, so one list shows both the choice and the exact address passed on.
 */
import { expect, test, vi } from 'vitest';
import { createInstalledLinkOpening } from './installed-link-opening';

function opening(siteAddresses = () => ['https://velmora.example', 'https://work.example']) {
  const opened: string[] = [];
  const note = (how: string) => (address: string) => void opened.push(`${how} ${address}`);
  const { open } = createInstalledLinkOpening({
    siteAddresses,
    offered: () => ['board', 'document'],
    navigate: note('inside'),
    openElsewhere: note('elsewhere'),
    schemes: ['mailto:'],
    openScheme: note('scheme'),
  });
  return { open, opened };
}

// Links to either site stay inside only if the first part of the path is an offered app, and then
// lose their origin. A path such as `/pricing?x=1` is completed with the first site address before
// it goes to the browser.
test.each([
  ['/board/7?tab=a#row', 'inside /board/7?tab=a#row'],
  [' https://velmora.example/document/3 ', 'inside /document/3'],
  ['https://work.example/document/3', 'inside /document/3'],
  ['https://work.example/pricing', 'elsewhere https://work.example/pricing'],
  ['/pricing?x=1', 'elsewhere https://velmora.example/pricing?x=1'],
  ['/', 'elsewhere https://velmora.example/'],
  ['https://velmora.example', 'elsewhere https://velmora.example/'],
  ['http://other.example/board', 'elsewhere http://other.example/board'],
  ['https://velmora.example.evil.example/board', 'elsewhere https://velmora.example.evil.example/board'],
  ['mailto:a@b.example', 'scheme mailto:a@b.example'],
])('%s opens %s', async (href, where) => {
  const { open, opened } = opening();
  expect(await open(href)).toBe(true);
  expect(opened).toEqual([where]);
});

// `#row` and `board/7` are no complete addresses. A URL parser reads a backslash as a slash and
// drops tabs, so the three addresses with `other.example` lead to another host although they begin
// like a path.
test.each([
  '',
  '  ',
  '#row',
  'board/7',
  '//other.example/board',
  '/\\other.example/board',
  '/\t/other.example/board',
  'javascript:alert(1)',
  'file:///etc/passwd',
  'tel:123',
])('"%s" opens nothing', async (href) => {
  const { open, opened } = opening();
  expect(await open(href)).toBe(false);
  expect(opened).toEqual([]);
});

test('if the address of the site is invalid, a warning is logged and nothing rejects', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const failure = new Error('no start-up data');
  const { open } = opening(() => {
    throw failure;
  });
  expect(await open('/board')).toBe(false);
  expect(warn.mock.calls).toEqual([['[link] the link could not be opened:', failure]]);
  warn.mockRestore();
});
