import type { ShellWindow } from '../desktop-shell/desktop-shell';

export interface TaskbarCountShower {
  /** Shows a page's Taskbar Count; a value of any other shape changes nothing. */
  show(value: unknown): void;
  /** Shows the last count on a window that opened since. */
  showOn(window: ShellWindow): void;
}
