import { createListeners } from '@velmora/core/async/listeners';
import type { Off, ShellWindow } from '../desktop-shell';
import type { StandInWindow } from './window';

/** The program's open windows and their order on the screen. */
export interface OpenWindows {
  all(): readonly StandInWindow[];
  front(): StandInWindow | undefined;
  add(window: StandInWindow): void;
  remove(window: StandInWindow): void;
  bringForward(window: StandInWindow): void;
  /** How often a window was brought to the front, even if it was already in front of the program's other windows. */
  raised(): number;
  /** Must be called when the window is no longer on the screen. The one behind it becomes the front window. */
  sendBack(window: StandInWindow): void;
  onMade(listener: (window: ShellWindow) => void): Off;
  onAllClosed(listener: () => void): Off;
}

export function createOpenWindows(): OpenWindows {
  const made = createListeners<[ShellWindow]>();
  const allClosed = createListeners();
  let open: StandInWindow[] = [];
  let raised = 0;
  /** The windows on the screen, the front one last. */
  let stack: StandInWindow[] = [];

  function sendBack(window: StandInWindow): void {
    const wasInFront = stack.at(-1) === window;
    stack = stack.filter((entry) => entry !== window);
    if (wasInFront) stack.at(-1)?.tellFocused();
  }

  return {
    all: () => open,
    front: () => stack.at(-1) ?? open.at(-1),
    add(window) {
      open = [...open, window];
      made.tell(window);
    },
    remove(window) {
      open = open.filter((entry) => entry !== window);
      sendBack(window);
      if (open.length === 0) allClosed.tell();
    },
    bringForward(window) {
      if (!window.isVisible() || window.isDestroyed()) return;
      raised += 1;
      if (stack.at(-1) === window) return;
      stack = [...stack.filter((entry) => entry !== window), window];
      window.tellFocused();
    },
    raised: () => raised,
    sendBack,
    onMade: made.on,
    onAllClosed: allClosed.on,
  };
}
