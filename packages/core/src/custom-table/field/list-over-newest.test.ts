/*
 * Checks the three-way merge of lists, in which edits made here are laid over the newest list from
 * others.
 */
import { expect, test } from 'vitest';
import { listOverNewest, sentListOf } from './list-over-newest';

const [lin, wu, ho] = ['lin', 'wu', 'ho'].map((id) => ({ id, name: id }));

// In the first row, `wu` was removed and `may` added here while others added `ho`, which leaves
// `lin`, `may` and `ho`.
test.each<[string, unknown, unknown, unknown, unknown]>([
  ['people, who are read with their names', [lin, wu], ['lin', 'may'], [lin, wu, ho], ['lin', 'may', 'ho']],
  ['linked rows', { rows: [lin, wu], unseen: 1 }, { rows: [wu] }, { rows: [lin, wu, ho] }, ['wu', 'ho']],
  ['equal numbers', [5, 5], [5, 5, 7], [5], [5, 7]],
  ['pictures', null, [{ url: '/a' }], [{ url: '/b', name: 'b' }], [{ url: '/a' }, { url: '/b', name: 'b' }]],
  ['a list that others emptied', ['a'], ['a', 'b'], null, ['b']],
  ['a list that was emptied here', ['a'], null, ['a'], null],
])('a changed list keeps what others have changed in it: %s', (_, before, changed, newest, merged) => {
  expect(listOverNewest({ before, changed, newest })).toEqual(merged);
  // A merged list already has the form that is sent.
  expect(sentListOf(merged)).toEqual(merged);
});
