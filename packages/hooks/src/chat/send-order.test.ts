/*
 * Drives one message through a send order on fake timers: the first try fails with an
 * `OfflineError`, and the second succeeds after the pause.
 */
import { OfflineError } from '@velmora/core/http/request-failures';
import { afterEach, expect, test, vi } from 'vitest';
import { createSendOrder } from './send-order';

afterEach(() => void vi.useRealTimers());

test('while the site cannot be reached, a message is tried again only after a pause, and says that it waits', async () => {
  vi.useFakeTimers();
  const held: boolean[] = [];
  const send = vi.fn(async () => Promise.reject(new OfflineError()));
  const sent = createSendOrder().send<string>('chat', {
    clientId: 'one',
    isAgain: false,
    send,
    onHeld: (isHeld) => held.push(isHeld),
  });
  // Advancing by zero lets the rejected promise be handled without ending the pause, so one call
  // and a held message are expected.
  await vi.advanceTimersByTimeAsync(0);
  expect([send.mock.calls.length, held.at(-1)]).toEqual([1, true]);

  send.mockResolvedValueOnce('arrived' as never);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await sent).toBe('arrived');
  expect([send.mock.calls.length, held.at(-1)]).toEqual([2, false]);
});
