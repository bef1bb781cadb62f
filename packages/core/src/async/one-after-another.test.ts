/*
 * Checks the order of tasks with saves that end only when the test says so, which makes visible
 * what has started and what still waits.
 */
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test } from 'vitest';
import { createOneAfterAnother } from './one-after-another';

test('a task waits for the one before it with the same key, even if that one fails, but not for other keys', async () => {
  const inTurn = createOneAfterAnother<string>();
  const save = handCalls<[string], string>();
  const saveRow = (row: string, words: string) => inTurn(() => save(words), row);
  const sent = () => save.calls.map(({ args }) => args[0]);

  // The caller gets the rejection itself, so it is caught here.
  const first = saveRow('a', 'a1').catch(() => 'failed');
  const second = saveRow('a', 'a2');
  void saveRow('a', 'a3');
  void saveRow('b', 'b1');
  // Even a first task starts a moment after the call, hence the poll.
  await expect.poll(sent).toEqual(['a1', 'b1']);

  await save.at(0).fail();
  expect(await first).toBe('failed');
  expect(sent()).toEqual(['a1', 'b1', 'a2']);
  // Place 2 is "a2", because "b1" started before it.
  await save.at(2).answer('saved');
  expect(await second).toBe('saved');
  expect(sent()).toEqual(['a1', 'b1', 'a2', 'a3']);
});
