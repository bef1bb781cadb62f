import type { Timers } from '@velmora/core/time/timers';
import { APP_ORIGIN } from '../app-origin';
import type { DesktopShell, ShellWindow } from '../desktop-shell/desktop-shell';
import type { PageViewAction } from '../windows/page-view';
import { createFindBar, type FindBar } from './find-bar';

/** Loading the bar's page earlier would slow down the start of the window's own page. */
export const PREPARE_AFTER_MS = 4000;

/**
 * Creates a Program Window's Find Bar, which is prepared some time after the window's page has loaded, or when it is
 * first opened.
 */
export function createProgramFindBar(
  { windows, program }: DesktopShell,
  window: ShellWindow,
  onViewKey: (action: PageViewAction) => void,
  timers: Pick<Timers, 'after'>,
): FindBar {
  const findBar = createFindBar({
    window,
    windows,
    address: `${APP_ORIGIN}/find-bar.html`,
    platform: program.platform,
    onViewKey,
    timers,
  });
  const offFirst = window.page.onLoaded(() => {
    offFirst();
    window.onClosed(timers.after(PREPARE_AFTER_MS, findBar.prepare));
  });
  return findBar;
}
