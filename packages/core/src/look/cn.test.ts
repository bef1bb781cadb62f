/*
 * Checks that of several classes for the same property and the same variant just the last
 * survives, also for names from the program's own theme.
 */
import { expect, test } from 'vitest';
import { cn } from './cn';

// `text-read` is a size and `text-ink` a colour, so a later colour replaces only `text-ink`.
// Unless `cn` registers the theme's names, `text-read` would count as a colour and be dropped, and
// `pt-title-bar` would stay beside a later `p-2`.
test.each([
  ['no classes', [], ''],
  [
    'only the pieces that are texts',
    [false, null, undefined, '', 'flex', false, 'fold-mark'],
    'flex fold-mark',
  ],
  ['of two colours of our theme, the later one', ['text-ink', 'text-muted'], 'text-muted'],
  [
    'a text size and the later colour of our theme',
    ['text-read text-ink', 'text-muted'],
    'text-read text-muted',
  ],
  ['of two text sizes, the later one', ['text-sm text-ink', 'text-page'], 'text-ink text-page'],
  ['a border width and the later border colour', ['border border-line', 'border-edge'], 'border border-edge'],
  [
    'one background for light and one for dark mode',
    ['dark:bg-surface-2 bg-white', 'bg-surface-3'],
    'dark:bg-surface-2 bg-surface-3',
  ],
  [
    'of two backgrounds for dark mode, the later one',
    ['bg-white dark:bg-surface-2', 'dark:bg-canvas'],
    'bg-white dark:bg-canvas',
  ],
  ['a padding for all sides, which replaces an earlier one for the top', ['pt-title-bar', 'p-2'], 'p-2'],
  ['a padding for all sides and a later one for the top', ['p-2', 'pt-title-bar'], 'p-2 pt-title-bar'],
  ['an important class and a normal one for the same property', ['h-8!', 'h-9'], 'h-8! h-9'],
])('returns %s', (_, pieces, joined) => {
  expect(cn(...pieces)).toBe(joined);
});
