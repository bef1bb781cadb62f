import type { ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';
import type { FindBar } from './find-bar-part';

/** The open Program Windows, each with its Find Bar, and the order in which they were used. */
export interface ProgramWindows {
  open(from?: ShellWindow): ShellWindow;
  /** In the order in which they opened. */
  all(): readonly ShellWindow[];
  lastUsed(): ShellWindow | undefined;
  /** The window whose page, or whose Find Bar's page, this is. */
  windowOf(page: ShellPage): ShellWindow | undefined;
  findBarOf(window: ShellWindow): FindBar | undefined;
  /** Closes all but one at once, asking no page. Settles when they have closed. */
  closeOthers(kept: ShellWindow): Promise<void>;
}
