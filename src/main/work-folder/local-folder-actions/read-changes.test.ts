/*
 * Checks that `leavesFolder` judges one path by the rules of the system its root belongs to.
 */
import { expect, it } from 'vitest';
import { leavesFolder } from './read-changes';

it.each([
  ['..\\.ssh\\id_rsa', true, false],
  ['a/.. /b', true, false],
  ['C:secret', true, false],
  ['\\\\server\\secret', true, false],
  ['a\\.git\\config', true, false],
  ['a/.git/config', true, true],
  ['/etc/passwd', true, true],
  ['a/..b/12:30 ...', false, false],
])('the path "%s" in an index leaves the folder on Windows: %s, on Linux: %s', (path, onWindows, onLinux) => {
  // A root without a leading slash selects the Windows rules.
  expect([leavesFolder(path, 'C:\\work'), leavesFolder(path, '/work')]).toEqual([onWindows, onLinux]);
});
