/*
 * Checks the time limit of the watch with a row that never gets a result. It goes to the customer
 * and has no metadata, so the watch still runs after 1 minute, but has stopped after 61.
 */
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { watchDelivery } from './watch-delivery';

test('a reply whose result the site never tells is not looked up for ever', async () => {
  const stop = vi.fn();
  const database = { onChange: () => stop, getOptional: async () => ({ metadata: null, goesToCustomer: 1 }) };
  const reader = { powerSync: () => database } as unknown as LocalChatReader;
  const timers = createHandTimers();
  watchDelivery(reader, 'reply', () => {}, timers);
  await timers.pass(60_000);
  expect(stop).not.toHaveBeenCalled();
  await timers.pass(3_600_000);
  expect(stop).toHaveBeenCalled();
});
