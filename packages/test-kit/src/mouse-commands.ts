import type { BrowserCommandContext } from 'vitest/node';

/** The part of `mouse` that runs in Node. There, Playwright also performs the browser's own drag and drop. */
export const mouseCommands = {
  /** `x` and `y` are fractions of the test's frame, which the runner may have scaled. */
  async moveMouse(context: BrowserCommandContext, x: number, y: number, steps: number): Promise<void> {
    const frame = await (await context.frame()).frameElement();
    const box = (await frame.boundingBox())!;
    await context.page.mouse.move(box.x + x * box.width, box.y + y * box.height, { steps });
  },

  setMouseButton: ({ page }: BrowserCommandContext, state: 'down' | 'up', clickCount = 1) =>
    page.mouse[state]({ clickCount }),
};
