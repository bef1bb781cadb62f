/*
 * Checks how the changes of two windows are combined, first for lists of plain texts, then for
 * lists of records and for single records. A list takes its order from the newest version, and
 * only entries that were added or moved here are put in again, each behind its neighbour from this
 * window.
 */
import { expect, test } from 'vitest';
import { mergedList, mergedRecord } from './merged-list';

test('saving a list keeps the entries that others added meanwhile, and does not bring back those that they removed', () => {
  // Others removed left and this window removed a, so neither comes back. new follows b, as it
  // does here once left is gone.
  const lists = { before: ['a', 'b', 'left'], changed: ['b', 'left', 'new'], newest: ['a', 'b', 'joined'] };
  expect(mergedList(lists, String)).toEqual(['b', 'new', 'joined']);
});

// In the first case, a b c keep their order here, so only d was moved. The others give b a c, and
// d goes to the front.
test.each([
  ['each moved another entry', 'a b c d', 'd a b c', 'b a c d', 'd b a c'],
  ['only others moved entries', 'a b c', 'a b c', 'c a b', 'c a b'],
  ['only this window moved entries', 'a b c d', 'c d a b', 'a b c d', 'c d a b'],
  ['both moved the same entry', 'a b c', 'b c a', 'b a c', 'b c a'],
  ['an entry was moved behind one that others removed', 'a b c d', 'b c a d', 'a b d', 'b a d'],
  [
    'others added an entry, and this window added one elsewhere',
    'a b',
    'a new b',
    'joined a b',
    'joined a new b',
  ],
])('the order of two windows is merged: %s', (_case, before, changed, newest, merged) => {
  const [old, mine, theirs] = [before, changed, newest].map((list) => list.split(' '));
  expect(mergedList({ before: old!, changed: mine!, newest: theirs! }, String).join(' ')).toBe(merged);
});

test('an entry that others removed does not come back, and one that both changed has both changes', () => {
  const before = [
    { id: 'gone', width: 1, hidden: false },
    { id: 'both', width: 1, hidden: false },
  ];
  const changed = before.map((entry) => ({ ...entry, width: 2 }));
  const newest = [{ id: 'both', width: 1, hidden: true }];
  // `mergedRecord` merges each pair of entries, so the width from here and `hidden` from the
  // others both survive.
  const merged = mergedList({ before, changed, newest }, ({ id }) => id, mergedRecord);
  expect(merged).toEqual([{ id: 'both', width: 2, hidden: true }]);
});

test('a value that was set here is kept, even if another window removed it', () => {
  const before = { mine: '1', theirs: '1', gone: '1', removed: '1' };
  // `removed` is deleted here and must go, although the site still has it. `gone` is unchanged
  // here, so its removal by others stands.
  const { removed: _removed, ...changed } = { ...before, mine: '3' };
  const newest = { theirs: '2', added: '2', removed: '1' };
  expect(mergedRecord<Record<string, string>>({ before, changed, newest })).toEqual({
    mine: '3',
    theirs: '2',
    added: '2',
  });
});
