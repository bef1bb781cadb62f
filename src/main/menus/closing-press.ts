import type { TitleBarMenuKind } from '../../shared/title-bar-menus';
import type { ShellWindow } from '../desktop-shell/desktop-shell';

/**
 * Pressing the button of the open menu closes the menu, as in any menu bar. On Windows, the page then also gets the
 * click, and requests the menu again. This ignores that one request.
 */
export interface ClosingPress {
  closed(window: ShellWindow, kind: TitleBarMenuKind, onItsButton: boolean): void;
  isTheClosingPress(window: ShellWindow, kind: TitleBarMenuKind): boolean;
}

/** Longer than it takes until the page gets the click. */
const CLOSING_PRESS_MS = 300;

export function createClosingPress(now: () => number): ClosingPress {
  let held: { window: ShellWindow; kind: TitleBarMenuKind; at: number } | undefined;
  return {
    closed(window, kind, onItsButton) {
      held = onItsButton ? { window, kind, at: now() } : undefined;
    },
    isTheClosingPress(window, kind) {
      const last = held;
      held = undefined;
      return last?.window === window && last.kind === kind && now() - last.at < CLOSING_PRESS_MS;
    },
  };
}
