import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** The functions of the window buttons that the page draws in the Title Bar. */
export interface WindowControls {
  minimize(window: ShellWindow): void;
  toggleMaximize(window: ShellWindow): void;
  /** Works like the system's close button: the page may ask first. */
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
