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

  const started = vi.spyOn(globalThis, 'setTimeout');
  onTestFinished(() => started.mockRestore());
  vi.advanceTimersByTime(10_000);
  expect(started.mock.calls.length).toBeLessThan(20);
});
