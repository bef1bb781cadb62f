import type { Timers } from '@velmora/core/time/timers';
import { APP_ORIGIN } from '../app-origin';
import type { DesktopShell, ShellWindow } from '../desktop-shell/desktop-shell';
import type { PageViewAction } from '../windows/page-view';
import { createFindBar, type FindBar } from './find-bar';

/** Loading the bar's page any sooner would slow the start of the window's own. */
export const PREPARE_AFTER_MS = 4000;

/** A Program Window's Find Bar, prepared a little after the window's page has loaded, or when first asked for. */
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
