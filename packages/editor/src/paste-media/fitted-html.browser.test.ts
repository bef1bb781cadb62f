/*
 * Checks that `fittedHtml` limits deep nesting without losing text or flattening it entirely.
 */
import { expect, test } from 'vitest';
import { fittedHtml } from './fitted-html';

test.each([
  ['lists', '<ul><li>行', '</li></ul>'],
  ['quotes', '<blockquote><p>行</p>', '</blockquote>'],
])('%s of hundreds of levels keep their lines in at most 20 levels', (_, start, end) => {
  const html = fittedHtml(start.repeat(200) + end.repeat(200));
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  expect(body.textContent).toBe('行'.repeat(200));
  expect(body.querySelector('ul ul ul, blockquote blockquote blockquote')).not.toBeNull();
  // Each selector names 21 nested levels, so a match would mean the limit of 20 was passed.
  expect(body.querySelector(`${'ul '.repeat(21)}, ${'blockquote '.repeat(21)}`)).toBeNull();
});
