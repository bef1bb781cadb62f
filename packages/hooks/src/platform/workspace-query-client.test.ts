/*
 * Checks with fake timers how often the client looks whether an unfinished write can be removed
 * after its last observer left.
 */
import { MutationObserver } from '@tanstack/react-query';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createWorkspaceQueryClient } from './workspace-query-client';

test('a write that waits for the connection after its screen was closed does not keep the computer busy', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const client = createWorkspaceQueryClient();
  onTestFinished(() => client.clear());
  const write = new MutationObserver(client, { mutationFn: () => new Promise(() => {}) });
  const closeScreen = write.subscribe(() => {});
  void write.mutate();
  closeScreen();

  const begun = Date.now();
  // The looks come 1000 ms apart, so 20 timers pass the 10 seconds.
  for (let timer = 0; timer < 20; timer++) vi.advanceTimersToNextTimer();
  expect(Date.now() - begun).toBeGreaterThan(10_000);
});
