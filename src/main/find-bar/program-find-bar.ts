import type { Timers } from '@velmora/core/time/timers';
import { APP_ORIGIN } from '../app-origin';
import type { DesktopShell, ShellWindow } from '../desktop-shell/desktop-shell';
import type { PageViewAction } from '../windows/page-view';
import { createFindBar, type FindBar } from './find-bar';

/** A Program Window's Find Bar, prepared once the window's page has loaded. */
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
    findBar.prepare();
  });
  return findBar;
}
