/*
 * Checks that an address counts as a picture of the site only if it begins with a listed address
 * and the match ends at a boundary.
 */
import { expect, test } from 'vitest';
import { isSitePicture } from './site-picture';

test.each([
  ['https://media.velmora.test/a.png', true],
  ['HTTPS://Media.Velmora.test/a.png', true],
  ['https://media.velmora.test.elsewhere.test/a.png', false],
  ['/media/a.png', false],
  ['data:image/png;base64,AA==', false],
  ['blob:https://media.velmora.test/1', false],
  ['https://', false],
  ['https://storage.test/velmora/a.png', true],
  ['https://storage.test/velmora-2/a.png', false],
  ['https://site.test/a.png', true],
  ['https://site.test.elsewhere.test/a.png', false],
  ['https://site.test@elsewhere.test/a.png', false],
  ['https://files.test/?id=1', true],
])('whether %s is a picture of the site: %s', (address, expected) => {
  const inFolders = ['https://files.velmora.test/', 'https://media.velmora.test/'];
  const others = ['https://storage.test/velmora', 'https://site.test', 'https://files.test/?id='];
  expect(isSitePicture(address, [...inFolders, ...others])).toBe(expected);
});
