import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** What the window buttons of the drawn Title Bar do. */
export interface WindowControls {
  minimize(window: ShellWindow): void;
  toggleMaximize(window: ShellWindow): void;
  /** As the system's close button does: the page may ask first. */
  close(window: ShellWindow): void;
  isMaximized(window: ShellWindow): boolean;
}

export function createWindowControls(): WindowControls {
  return {
    minimize: (window) => window.minimize(),
    toggleMaximize: (window) => (window.isMaximized() ? window.restore() : window.maximize()),
    close: (window) => window.close(),
    isMaximized: (window) => window.isMaximized(),
  };
}
