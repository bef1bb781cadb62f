/*
 * Checks how a row is recognized as the result of a create whose response was lost. The record of
 * rows already made is shared by the whole module, so the tests use different paths to keep their
 * ids apart.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { endpoint } from './endpoint';
import { findNew, lookInList, rememberMade } from './find-new';

test('a lost create is found by what was sent, and one new row proves only one of two creates', () => {
  const createEndpoint = endpoint({
    method: 'POST',
    path: '/notes',
    whenLost: 'if-missing',
    answer: v.unknown(),
  });
  const note = (id: number, text: string) => ({ id, text });
  const rows = [note(1, '好'), note(2, '收到'), note(3, '好'), note(4, '好')];
  const look = () => findNew(createEndpoint, rows, [1], ({ text }) => text === '好');

  // Row 3 came with the response to another request of this page.
  rememberMade(createEndpoint, { data: { id: 3 } });
  // Row 1 was there before, row 2 has another text and row 3 is remembered, so only row 4 is left.
  // Finding it records it, so the second look returns null.
  expect(look()).toEqual(note(4, '好'));
  expect(look()).toBeNull();
  // Rows of other kinds may have the same ids.
  expect(findNew({ ...createEndpoint, path: '/pages' }, rows, [1, 2], () => true)).toEqual(note(3, '好'));
});

test('a new row is still found if the rest of its response could not be read the first time', async () => {
  const createEndpoint = endpoint({
    method: 'POST',
    path: '/views',
    whenLost: 'if-missing',
    answer: v.unknown(),
  });
  const rows: { id: number }[] = [];
  let isLost = true;
  const look = lookInList(createEndpoint, {
    read: async () => [...rows],
    isSent: () => true,
    answerOf: async ({ id }) => (isLost ? Promise.reject(new TypeError('Failed to fetch')) : `view ${id}`),
  });
  // Reads the list while it is still empty, so that row 1 counts as new afterwards.
  await look.prepare?.();
  rows.push({ id: 1 });
  await expect(look()).rejects.toThrow();
  isLost = false;
  expect(await look()).toBe('view 1');
});
