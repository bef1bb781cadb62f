/*
 * Checks the finished markup of every icon, and that lookups of unknown names find nothing.
 */
import { expect, test } from 'vitest';
import { icons } from './icons';

test('every icon takes its size and colour from the text around it', () => {
  for (const markup of Object.values(icons)) {
    // A size of 1em follows the font size, and `currentColor` follows the text colour.
    expect(markup).toMatch(/^<svg [^>]*width="1em" height="1em" viewBox="0 0 24 24"[^>]*>(<.+>)+<\/svg>$/s);
    expect(markup).toContain('currentColor');
  }
});

test('an unknown name gives no icon, even if it is a property of every object, such as "constructor"', () => {
  expect(icons['no-such-icon']).toBeUndefined();
  expect(icons['constructor']).toBeUndefined();
});
