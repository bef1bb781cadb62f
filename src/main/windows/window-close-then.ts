import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** Closes every window and then takes one step, unless a page with unsaved changes stays. */
export interface WindowCloseThen {
  closeWindowsThen(step: () => void): void;
  /** A window stays open: the step is given up. */
  stayed(): void;
  closed(window: ShellWindow): void;
}
