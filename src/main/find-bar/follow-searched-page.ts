import type { Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FindBarResult } from '../../shared/velmora-desktop';
import type { Off, ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';

export interface FollowParts {
  readonly window: ShellWindow;
  readonly barPage: ShellPage;
  place(): void;
  searchAgain(): void;
  close(): void;
  readonly timers: Pick<Timers, 'after'>;
}

/**
 * A page reports a navigation before it has drawn the new screen, so the search waits this long before it runs again.
 */
const SCREEN_DRAWN_MS = 500;

/**
 * Used while the bar is shown: reports the matches to it, and follows changes of its window. Returns the function
 * that stops this.
 */
export function followSearchedPage(parts: FollowParts): Off {
  const { window, barPage, place, searchAgain, close, timers } = parts;
  const { page } = window;
  let stopWaiting: Off = () => {};
  const offs = [
    page.onFindResult(({ final, active, matches }) => {
      const result: FindBarResult = { active, matches };
      if (final) barPage.send(BRIDGE_CHANNELS.findBarResult, result);
    }),
    window.onResized(place),
    // Going to another app shows another screen in the same document.
    page.onMovedInside(() => {
      stopWaiting();
      stopWaiting = timers.after(SCREEN_DRAWN_MS, searchAgain);
    }),
    page.onNewDocument(close),
  ];
  return () => {
    stopWaiting();
    for (const off of offs) off();
  };
}
