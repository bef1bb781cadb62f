import type { Bounds, ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';
import type { FindBar } from '../find-bar/find-bar';

/** The open Program Windows, each with its Find Bar, and the order in which they were used. */
export interface ProgramWindows {
  /** Opens a window slightly below and to the right of `from`. Without an address, it opens the start address. */
  open(from?: ShellWindow, address?: string): ShellWindow;
  /** The windows in the order in which they opened. */
  all(): readonly ShellWindow[];
  /** The window that was used last, of all or only of those that `among` accepts. */
  lastUsed(among?: (window: ShellWindow) => boolean): ShellWindow | undefined;
  /** The window to which this page, or this Find Bar's page, belongs. */
  windowOf(page: ShellPage): ShellWindow | undefined;
  findBarOf(window: ShellWindow): FindBar | undefined;
  /** Closes all windows but one at once, without asking their pages. Settles when they have closed. */
  closeOthers(kept: ShellWindow): Promise<void>;
}

export interface ProgramWindowsParts {
  makeWindow(bounds?: Bounds, address?: string): ShellWindow;
  makeFindBar(window: ShellWindow): FindBar;
  /** The free part of the display that the bounds overlap most. */
  workAreaOf(bounds: Bounds): Bounds;
  onLastUsedChange(window: ShellWindow | undefined): void;
}

interface OpenWindow {
  readonly window: ShellWindow;
  readonly findBar: FindBar;
  readonly closed: Promise<void>;
}

/** How far to the right and down a new window is moved from the one from which it was opened. */
const CASCADE = 32;

export function createProgramWindows(parts: ProgramWindowsParts): ProgramWindows {
  const { makeWindow, makeFindBar, workAreaOf, onLastUsedChange } = parts;
  let entries: OpenWindow[] = [];
  /** Ordered from the least to the most recently used. */
  let used: ShellWindow[] = [];
  let closingOthers: { readonly kept: ShellWindow; readonly done: Promise<void> } | undefined;

  const lastUsed: ProgramWindows['lastUsed'] = (among = () => true) => used.findLast(among);

  function cascadedFrom(window: ShellWindow): Bounds {
    const from = window.restoredBounds();
    const moved = { ...from, x: from.x + CASCADE, y: from.y + CASCADE };
    return keptInside(moved, workAreaOf(moved));
  }

  function markUsed(window: ShellWindow): void {
    if (window === lastUsed()) return;
    used = [...used.filter((each) => each !== window), window];
    onLastUsedChange(window);
  }

  function forget(window: ShellWindow): void {
    const wasLastUsed = window === lastUsed();
    entries = entries.filter((entry) => entry.window !== window);
    used = used.filter((each) => each !== window);
    if (wasLastUsed) onLastUsedChange(lastUsed());
  }

  return {
    open(from, address) {
      const window = makeWindow(from && !from.isDestroyed() ? cascadedFrom(from) : undefined, address);
      const closed = new Promise<void>((settle) => {
        window.onClosed(() => {
          forget(window);
          settle();
        });
      });
      entries = [...entries, { window, findBar: makeFindBar(window), closed }];
      window.onFocused(() => markUsed(window));
      markUsed(window);
      return window;
    },
    all: () => entries.map((entry) => entry.window),
    lastUsed,
    windowOf: (page) =>
      entries.find(({ window, findBar }) => window.page === page || findBar.owns(page))?.window,
    findBarOf: (window) => entries.find((entry) => entry.window === window)?.findBar,
    closeOthers(kept) {
      // If two windows both want to be the only one, the first request wins.
      if (closingOthers && closingOthers.kept !== kept) return closingOthers.done;
      const others = entries.filter((entry) => entry.window !== kept);
      for (const { window } of others) if (!window.isDestroyed()) window.destroy();
      const done = Promise.all(others.map((entry) => entry.closed)).then(() => {
        if (closingOthers?.done === done) closingOthers = undefined;
      });
      closingOthers = { kept, done };
      return done;
    },
  };
}

/**
 * Moves bounds as little as necessary, so that they lie inside an area. Bounds that are too large are put at its left
 * or top edge.
 */
export function keptInside(bounds: Bounds, area: Bounds): Bounds {
  return {
    ...bounds,
    x: Math.max(area.x, Math.min(bounds.x, area.x + area.width - bounds.width)),
    y: Math.max(area.y, Math.min(bounds.y, area.y + area.height - bounds.height)),
  };
}
