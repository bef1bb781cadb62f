import type { FindDirection } from '../../shared/velmora-desktop';
import type { PageKey, ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';
import type { PageViewAction } from './page-view';

/** A window's Find Bar, as its window and the bridge use it. */
export interface FindBar {
  open(): void;
  search(text: string, direction: FindDirection): void;
  close(): void;
  /** Places a shown bar again, after the zoom has changed. */
  relayout(): void;
  /** Whether this is the bar's own page. */
  owns(page: ShellPage): boolean;
}

/** Makes the Find Bars of the program's windows and knows the key that opens them. */
export interface FindBarPart {
  make(window: ShellWindow, onViewKey: (action: PageViewAction) => void): FindBar;
  isFindKey(key: PageKey, platform: string): boolean;
}
