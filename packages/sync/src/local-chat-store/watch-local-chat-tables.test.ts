/*
 * Drives `watchLocalChatTables` with hand-operated timers and a database whose first three watches
 * throw.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterEach, expect, test, vi } from 'vitest';
import { watchLocalChatTables } from './watch-local-chat-tables';

afterEach(() => vi.restoreAllMocks());

test('a watch that fails is started again after a growing wait, but never after it was stopped', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const timers = createHandTimers(0);
  const triedAt: number[] = [];
  let change = () => {};
  let changes = 0;
  const database = {
    onChange(handler: { onChange(): void }) {
      triedAt.push(timers.now());
      if (triedAt.length < 4) throw new Error('closed');
      change = handler.onChange;
      return () => {};
    },
  };
  const watch = () =>
    watchLocalChatTables(database as never, { tables: ['chat_messages'], onChange: () => changes++ }, timers);

  const stop = watch();
  await timers.pass(10_000);
  // The waits are 1000, 2000 and 4000 ms, so the fourth try comes at 7000 and succeeds.
  expect(triedAt).toEqual([0, 1000, 3000, 7000]);
  change();
  stop();
  change();
  expect(changes).toBe(1);

  // With the list emptied, the next watch throws again. Stopping it at once cancels its timer, so
  // there is no second try.
  triedAt.length = 0;
  watch()();
  await timers.pass(10_000);
  expect(triedAt).toHaveLength(1);
});
