import type { TitleBarMenuKind } from '../../shared/title-bar-menus';
import type { ShellWindow } from '../desktop-shell/desktop-shell';

/**
 * A press on the button of the open menu closes it, as on a menu bar. On Windows the click of that same press then
 * reaches the page, which asks for the menu again: that one wish opens nothing.
 */
export interface ClosingPress {
  closed(window: ShellWindow, kind: TitleBarMenuKind, onItsButton: boolean): void;
  isTheClosingPress(window: ShellWindow, kind: TitleBarMenuKind): boolean;
}

/** Longer than a press's click takes to reach the page. */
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
