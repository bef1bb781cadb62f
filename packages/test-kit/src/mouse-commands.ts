import { setTimeout } from 'node:timers/promises';
import type { BrowserCommandContext } from 'vitest/node';

/** The part of `mouse` that runs in Node. There, Playwright also performs the browser's own drag and drop. */
export const mouseCommands = {
  /** `x` and `y` are fractions of the test's frame, which the runner may have scaled. */
  async moveMouse(context: BrowserCommandContext, x: number, y: number, steps: number): Promise<void> {
    const frame = await (await context.frame()).frameElement();
    const box = (await frame.boundingBox())!;
    await context.page.mouse.move(box.x + x * box.width, box.y + y * box.height, { steps });
  },

  /**
   * Clicks at the same place once for each time, in milliseconds since 1970 or, with `isFromNow`, from now. The events
   * carry exactly these times, also if the computer is busy and sends them later.
   */
  async clickAtTimes(
    context: BrowserCommandContext,
    x: number,
    y: number,
    times: readonly number[],
    firstCount = 1,
    isFromNow = false,
  ): Promise<void> {
    const frame = await (await context.frame()).frameElement();
    const box = (await frame.boundingBox())!;
    const session = await context.page.context().newCDPSession(context.page);
    const start = isFromNow ? Date.now() : 0;
    for (const [at, each] of times.entries()) {
      const time = start + each;
      const click = {
        x: box.x + x * box.width,
        y: box.y + y * box.height,
        button: 'left',
        clickCount: at + firstCount,
        timestamp: time / 1000,
      } as const;
      await setTimeout(time - Date.now());
      await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...click });
      await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...click });
    }
    await session.detach();
  },

  setMouseButton: ({ page }: BrowserCommandContext, state: 'down' | 'up', clickCount = 1) =>
    page.mouse[state]({ clickCount }),
};
