/*
 * Checks in a real browser that the backlog still draws by place, highest first, when the page has
 * no idle time.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createDrawBacklog } from './draw-backlog';

/** Keeps the page from ever being idle, as a busy computer does. */
function keepBusy(): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const end = performance.now() + 20;
    while (performance.now() < end);
    port2.postMessage(null);
  };
  port2.postMessage(null);
  onTestFinished(() => port1.close());
}

test('every block is rendered, the newest first, even if the page is never idle', async () => {
  keepBusy();
  const backlog = createDrawBacklog();
  const drawn: number[] = [];
  for (const place of [1, 3, 2]) {
    // `done` is already set when this runs, because the backlog calls it from a later idle
    // callback, never inside `add`.
    const done = backlog.add(place, () => {
      drawn.push(place);
      done();
    });
  }
  await expect.poll(() => drawn).toEqual([3, 2, 1]);
});
