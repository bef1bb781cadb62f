/*
 * Pairs destinations with the address each must give, with null for a view id that is no string, a
 * refused path, an unknown kind or no destination at all.
 */
import { expect, test } from 'vitest';
import { addressOf } from './notification-address';

test.each([
  [{ app: 'board', view_id: '7' }, '/board/setting/7?tab=transfer'],
  [{ app: 'board', view_id: 7 as unknown as string }, null],
  [{ app: 'dataset' }, null],
  [{ app: 'link', path: '/document/a?b=1' }, '/document/a?b=1'],
  [{ app: 'link', path: '/pricing' }, null],
  [{ app: 'link', path: '//elsewhere.example/board' }, null],
  [{ app: 'link', path: '/board/a b' }, null],
  [{ app: 'table-import', view_id: '7' }, null],
  [null, null],
])('%j leads to %s', (go, address) => {
  expect(addressOf(go)).toBe(address);
});
