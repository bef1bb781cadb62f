/*
 * Checks `orderAroundHeld` with strings in which each letter is the id of one item, and then with
 * items that carry data.
 */
import { expect, test } from 'vitest';
import { orderAroundHeld } from './order-around-held';

const items = (ids: string) => ids.split('').map((id) => ({ id }));

// The columns after the title are the shown order, the newest order, the held ids, the first item
// in view and the expected order. In the last row, `b` moves from place 1 to 3, so the held `c`
// goes from 2 to 4.
test.each([
  ['nothing is held', 'abcd', 'dcae', '', undefined, 'dcae'],
  [
    'an item that has moved down stays, and the others close up around it',
    'abcd',
    'bcda',
    'a',
    undefined,
    'abcd',
  ],
  ['an item that has left the list stays', 'abcd', 'acd', 'b', undefined, 'abcd'],
  ['an item that rises to the top jumps over the held one', 'abcd', 'dabc', 'b', undefined, 'dbac'],
  ['if everything is held, new items come last', 'abcd', 'xdby', 'abcd', undefined, 'abcdxy'],
  ['a held last item follows a list that has become shorter', 'abcde', 'a', 'e', undefined, 'ae'],
  [
    'in a scrolled list, the browser keeps the view in place below new items',
    'abcd',
    'xyabcd',
    'c',
    'b',
    'xyabcd',
  ],
])('%s', (_, shown, newest, held, firstInView, expected) => {
  const ordered = orderAroundHeld(items(shown), items(newest), {
    isHeld: (id) => held.includes(id),
    firstInView,
  });
  expect(ordered.map(({ id }) => id).join('')).toBe(expected);
});

test('an item that keeps its old position shows its newest data', () => {
  const newest = [
    { id: 'b', title: 'new' },
    { id: 'a', title: 'new' },
  ];
  const shown = [
    { id: 'a', title: 'old' },
    { id: 'b', title: 'old' },
  ];
  // Both items are held, so `a` stays first although `b` leads the newest list, and only the
  // titles change.
  const held = { isHeld: () => true, firstInView: undefined };
  expect(orderAroundHeld(shown, newest, held)).toEqual(newest.toReversed());
});
