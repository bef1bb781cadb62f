import { createListeners } from '@velmora/core/async/listeners';
import type { Off, ShellWindow } from '../desktop-shell';
import type { StandInWindow } from './window';

/** The program's open windows, and which of them lies in front. */
export interface OpenWindows {
  all(): readonly StandInWindow[];
  front(): StandInWindow | undefined;
  add(window: StandInWindow): void;
  remove(window: StandInWindow): void;
  bringForward(window: StandInWindow): void;
  /** How often a window was brought forward, if only from behind those of other programs. */
  raised(): number;
  /** The window has left the screen; the one behind it takes its place. */
  sendBack(window: StandInWindow): void;
  onMade(listener: (window: ShellWindow) => void): Off;
  onAllClosed(listener: () => void): Off;
}

export function createOpenWindows(): OpenWindows {
  const made = createListeners<[ShellWindow]>();
  const allClosed = createListeners();
  let open: StandInWindow[] = [];
  let raised = 0;
  /** Those on the screen, the front one last. */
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
