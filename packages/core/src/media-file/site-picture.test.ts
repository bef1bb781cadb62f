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
])('whether %s is a picture of the site: %s', (address, expected) => {
  expect(isSitePicture(address, ['https://files.velmora.test/', 'https://media.velmora.test/'])).toBe(
    expected,
  );
});
