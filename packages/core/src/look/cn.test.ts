import { expect, test } from 'vitest';
import { cn } from './cn';

test.each([
  ['nothing', [], ''],
  ['absent pieces', [false, null, undefined, '', 'flex', false, 'fold-mark'], 'flex fold-mark'],
  ['the later colour of the theme', ['text-ink', 'text-muted'], 'text-muted'],
  [
    'a size of the theme and a colour of the theme',
    ['text-read text-ink', 'text-muted'],
    'text-read text-muted',
  ],
  ['the later size of the theme', ['text-sm text-ink', 'text-page'], 'text-ink text-page'],
  ['a border and its colour', ['border border-line', 'border-edge'], 'border border-edge'],
  [
    'grounds by light and dark',
    ['dark:bg-surface-2 bg-white', 'bg-surface-3'],
    'dark:bg-surface-2 bg-surface-3',
  ],
  ['the later dark ground', ['bg-white dark:bg-surface-2', 'dark:bg-canvas'], 'bg-white dark:bg-canvas'],
  ['all sides over one', ['pt-title-bar', 'p-2'], 'p-2'],
  ['one side beside all', ['p-2', 'pt-title-bar'], 'p-2 pt-title-bar'],
  ['an important class apart', ['h-8!', 'h-9'], 'h-8! h-9'],
])('joins %s', (_, pieces, joined) => {
  expect(cn(...pieces)).toBe(joined);
});
