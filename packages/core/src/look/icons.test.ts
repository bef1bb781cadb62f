import { expect, test } from 'vitest';
import { icons } from './icons';

test('every icon takes its size and colour from the words around it', () => {
  for (const markup of Object.values(icons)) {
    expect(markup).toMatch(/^<svg [^>]*width="1em" height="1em" viewBox="0 0 24 24"[^>]*>(<.+>)+<\/svg>$/s);
    expect(markup).toContain('currentColor');
  }
});

test('a name that the set lacks draws nothing, also when every record knows it', () => {
  expect(icons['no-such-icon']).toBeUndefined();
  expect(icons['constructor']).toBeUndefined();
});
