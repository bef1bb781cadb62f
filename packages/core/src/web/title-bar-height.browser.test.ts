/*
 * Checks in a real browser how the CSS length of the title bar becomes a number of pixels.
 */
import { afterEach, expect, test } from 'vitest';
import { titleBarHeight } from './title-bar-height';

const root = document.documentElement;

afterEach(() => root.removeAttribute('style'));

// Only rem scales with the root font size: 1.5rem at 16px gives 24, while 2em gives 2.
test.each([
  ['2rem', '16px', 32],
  ['2rem', '20px', 40],
  [' 1.5rem ', '16px', 24],
  ['32px', '20px', 32],
  ['2em', '16px', 2],
  ['auto', '16px', 0],
])('a title bar of %s, with the root font size %s, is %i pixels high', (length, fontSize, height) => {
  root.style.setProperty('--spacing-title-bar', length);
  root.style.fontSize = fontSize;
  expect(titleBarHeight()).toBe(height);
});
