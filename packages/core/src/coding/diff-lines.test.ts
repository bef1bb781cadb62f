/*
 * Checks that diff lines are classified by their position, inside or outside a hunk, as well as by
 * their first character.
 */
import { expect, test } from 'vitest';
import { diffLineKinds } from './diff-lines';

// `--- an old note` is the removed line `-- an old note`. The second `diff --git` ends the hunk,
// so `--- /dev/null` is a header again.
test('a changed line has its colour whatever it begins with, and lines with file names have none', () => {
  const lines = [
    ['diff --git a/query.sql b/query.sql', 'plain'],
    ['--- a/query.sql', 'plain'],
    ['+++ b/query.sql', 'plain'],
    ['@@ -1,3 +1,3 @@', 'hunk'],
    [' select 1;', 'plain'],
    ['--- an old note', 'removed'],
    ['+++i;', 'added'],
    ['\\ No newline at end of file', 'plain'],
    ['diff --git a/other b/other', 'plain'],
    ['--- /dev/null', 'plain'],
  ] as const;
  expect(diffLineKinds(lines.map(([line]) => line))).toEqual(lines.map(([, kind]) => kind));

  // The diff of a file that git does not track yet has no header.
  expect(diffLineKinds(['+select 1;', '+++i;', '+'])).toEqual(['added', 'added', 'added']);
});
