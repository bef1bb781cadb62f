/*
 * Checks that a saved order of sections still works when sections are new, gone, hidden or saved
 * twice.
 */
import { expect, test } from 'vitest';
import { readSectionOrder, sectionOrderToSave, sectionsInOrder } from './section-order';

const drawn = (shown: string, saved: string) => sectionsInOrder(shown.split(' '), saved.split(' ')).join(' ');

test('a section that is missing in the saved order follows the one before it, and hidden sections are left out', () => {
  const shown = 'favorite recent p1 p2 shared private archived trash';
  expect(sectionsInOrder(shown.split(' '), []).join(' ')).toBe(shown);
  // `p2` is put after `p1`, and `shared` can then follow `p2`, which has its place by now.
  expect(drawn(shown, 'trash favorite recent private p1 archived')).toBe(
    'trash favorite recent private p1 p2 shared archived',
  );
  // `a` has no key before it, so it goes to the front.
  expect(drawn('a b c', 'c b')).toBe('a c b');
  expect(drawn('a b', 'b gone a b')).toBe('b a');
});

test('a hidden section keeps its position while others are moved', () => {
  // `x` is hidden and follows `a` in the saved order, so it stays behind `a` when `c` moves to the
  // front.
  expect(sectionOrderToSave(['c', 'a', 'b'], ['a', 'x', 'b', 'c'])).toEqual(['c', 'a', 'x', 'b']);
  expect(sectionOrderToSave(['b', 'a'], ['x', 'y', 'a', 'b'])).toEqual(['x', 'y', 'b', 'a']);
});

test.each([[undefined], [{ 0: 'a' }], [['a', 1]], ['a']])('%j is not read as an order', (raw) => {
  expect(readSectionOrder(raw)).toEqual([]);
});
