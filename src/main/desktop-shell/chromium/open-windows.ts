import { createListeners } from '@velmora/core/async/listeners';
import type { ShellWindow } from '../desktop-shell';
import type { StandInWindow } from './window';

/** The program's open windows and their order on the screen. */
export function createOpenWindows() {
  const made = createListeners<[ShellWindow]>();
  const allClosed = createListeners();
  let open: StandInWindow[] = [];
  let raised = 0;
  /** The windows on the screen, the front one last. */
  let stack: StandInWindow[] = [];

  /** Must be called when the window is no longer on the screen. The one behind it becomes the front window. */
  function sendBack(window: StandInWindow): void {
    const wasInFront = stack.at(-1) === window;
    stack = stack.filter((entry) => entry !== window);
    if (wasInFront) stack.at(-1)?.tellFocused();
  }

  return {
    all: (): readonly StandInWindow[] => open,
    front: () => stack.at(-1) ?? open.at(-1),
    add(window: StandInWindow): void {
      open = [...open, window];
      made.tell(window);
    },
    remove(window: StandInWindow): void {
      open = open.filter((entry) => entry !== window);
      sendBack(window);
      if (open.length === 0) allClosed.tell();
    },
    bringForward(window: StandInWindow): void {
      if (!window.isVisible() || window.isDestroyed()) return;
      raised += 1;
      if (stack.at(-1) === window) return;
      stack = [...stack.filter((entry) => entry !== window), window];
      window.tellFocused();
    },
    /** How often a window was brought to the front, even if it was already in front of the program's other windows. */
    raised: () => raised,
    sendBack,
    onMade: made.on,
    onAllClosed: allClosed.on,
  };
}
