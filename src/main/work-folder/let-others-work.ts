import { setImmediate as nextTurn } from 'node:timers/promises';

const MOST_BLOCKED_MS = 10;
let lastTurn = performance.now();

/**
 * Must be awaited between the steps of long work. Lets the main process do its other work if it was blocked for some
 * time. That time is measured, because a received folder and a pattern of the agent can make any step slow.
 * Throws when the signal was aborted.
 */
export async function letOthersWork(signal?: AbortSignal): Promise<void> {
  if (performance.now() - lastTurn >= MOST_BLOCKED_MS) {
    await nextTurn();
    lastTurn = performance.now();
  }
  signal?.throwIfAborted();
}
