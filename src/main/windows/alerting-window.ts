import type { ShellWindow } from '../desktop-shell/desktop-shell';
import type { ProgramWindows } from './program-windows';

/** Chooses the one window whose page alerts the person to new messages. */
export interface AlertingWindow {
  current(): ShellWindow | undefined;
  /** Must be called when the window's page has begun to watch for new messages. */
  watches(window: ShellWindow): void;
  /** Must be called for each new window, before it loads anything. */
  add(window: ShellWindow): void;
  /** Must be called when another window has become the Last-used Window. */
  update(): void;
}

export interface AlertingWindowParts {
  lastUsed: ProgramWindows['lastUsed'];
  tell(window: ShellWindow, isAlerting: boolean): void;
}

/**
 * A new window immediately becomes the Last-used Window, but its page only watches for messages some seconds later,
 * or never if it is closed or crashes before that. Until then, the window that was used before it continues to alert.
 */
export function createAlertingWindow({ lastUsed, tell }: AlertingWindowParts): AlertingWindow {
  const watching = new WeakSet<ShellWindow>();
  let current: ShellWindow | undefined;

  const isOpen = (window: ShellWindow) => !window.isDestroyed();

  function update(): void {
    const before = current;
    current = lastUsed((window) => isOpen(window) && watching.has(window)) ?? lastUsed(isOpen);
    if (current === before) return;
    // The new window starts before the old one stops, so that no message is missed. If both alert, the second alert
    // just replaces the first one.
    if (current) tell(current, true);
    if (before && isOpen(before)) tell(before, false);
  }

  return {
    current: () => current,
    watches(window) {
      watching.add(window);
      update();
    },
    add(window) {
      const stopsWatching = () => {
        watching.delete(window);
        update();
      };
      window.page.onNewDocument(stopsWatching);
      window.page.onProcessGone(stopsWatching);
      window.onClosed(stopsWatching);
    },
    update,
  };
}
