/*
 * Checks how picked pages share the token budget, and how the list of ids changes when a page is
 * added or dragged.
 */
import { expect, test } from 'vitest';
import { withKnowledgeAdded, withKnowledgeRowMoved } from './knowledge-list';
import { knownFromOffer, type KnowledgePage } from './knowledge-pages';
import { knowledgePaneRows } from './knowledge-placement';

const page = (id: string, estimated_tokens: number | null) =>
  knownFromOffer({ id, title: id, place: null, estimated_tokens });
const known: KnowledgePage[] = [
  page('a', 600),
  page('b', 500),
  page('c', 300),
  page('d', 100),
  page('e', null),
  { ...page('f', 1), state: 'archived' },
];

// With a budget of 1000, 'abc' places a (600), skips b (1100) and still fits c (900). In 'acdef'
// exactly 1000 fits, the unknown size of e counts as 0, and the archived f uses nothing. The
// unknown id '?' gets no row.
test.each([
  ['abc', 'placed later placed', 900],
  ['bac', 'placed later placed', 800],
  ['acdef', 'placed placed placed placed archived', 1000],
  ['?a', 'placed', 600],
])('the pages %s are placed in order within the budget', (ids, shown, used) => {
  const pane = knowledgePaneRows(ids.split(''), known, 1000);
  expect([pane.rows.map((row) => row.shown).join(' '), pane.used]).toEqual([shown, used]);
});

test('a page is added once, and only while there is room', () => {
  const ids = ['a', 'b'];
  expect(withKnowledgeAdded(ids, 'c', 3)).toEqual(['a', 'b', 'c']);
  // `toBe` demands the same array, so a refused page causes no change.
  expect(withKnowledgeAdded(ids, 'c', 2)).toBe(ids);
  expect(withKnowledgeAdded(ids, 'a', 3)).toBe(ids);
});

test('a drag moves the dragged row, even if the list has an id without a row', () => {
  // Position 2 means before c, counted while a is still in its old place.
  expect(withKnowledgeRowMoved(['?', 'a', 'b', 'c'], ['a', 'b', 'c'], 0, 2)).toEqual(['?', 'b', 'a', 'c']);
});
