import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    moveMouse(x: number, y: number, steps: number): Promise<void>;
    setMouseButton(state: 'down' | 'up', clickCount?: number): Promise<void>;
  }
}

/** Presses the real mouse on an element and holds it, for a test that looks at a drag while it is under way. */
export async function pickUp(element: Element) {
  let isHeld = true;
  await moveMouseTo(element, 0.5, 1);
  await commands.setMouseButton('down');
  onTestFinished(release);

  async function release(): Promise<void> {
    if (!isHeld) return;
    isHeld = false;
    await commands.setMouseButton('up');
  }

  return {
    /** `down` is how far down the element the pointer comes to rest: 0 is its top edge and 1 its bottom edge. */
    moveTo: (target: Element, down = 0.5) => moveMouseTo(target, down, 4),
    release,
  };
}

/** The second click of a double click. It hits whatever is at the place of the first click by now. */
export async function clickAgain(): Promise<void> {
  await commands.setMouseButton('down', 2);
  await commands.setMouseButton('up', 2);
}

function moveMouseTo(element: Element, down: number, steps: number): Promise<void> {
  const { left, top, width, height } = element.getBoundingClientRect();
  return commands.moveMouse((left + width / 2) / innerWidth, (top + height * down) / innerHeight, steps);
}
