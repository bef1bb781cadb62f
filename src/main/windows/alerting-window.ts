import type { ShellWindow } from '../desktop-shell/desktop-shell';
import type { ProgramWindows } from './program-windows';

/** The one window whose page shows the alerts of new messages. */
export interface AlertingWindow {
  current(): ShellWindow | undefined;
  /** The window's page has begun to watch for new messages. */
  watches(window: ShellWindow): void;
  /** To be called for each new window, before it loads anything. */
  add(window: ShellWindow): void;
  /** To be called when another window has become the Last-used Window. */
  update(): void;
}

export interface AlertingWindowParts {
  lastUsed: ProgramWindows['lastUsed'];
  tell(window: ShellWindow, isAlerting: boolean): void;
}

/**
 * A new window is the Last-used Window at once, but its page watches for messages only some seconds later, or never
 * when it is closed or crashes before that. Until then the window used before it goes on alerting.
 */
export function createAlertingWindow({ lastUsed, tell }: AlertingWindowParts): AlertingWindow {
  const watching = new WeakSet<ShellWindow>();
  let current: ShellWindow | undefined;

  const isOpen = (window: ShellWindow) => !window.isDestroyed();

  function update(): void {
    const before = current;
    current = lastUsed((window) => isOpen(window) && watching.has(window)) ?? lastUsed(isOpen);
    if (current === before) return;
    // In this order no message falls between the two. A second alert would only take the first one's place.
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
