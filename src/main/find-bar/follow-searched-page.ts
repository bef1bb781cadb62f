import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FindBarResult } from '../../shared/velmora-desktop';
import type { Off, ShellPage, ShellWindow } from '../desktop-shell/desktop-shell';

export interface FollowParts {
  readonly window: ShellWindow;
  readonly barPage: ShellPage;
  place(): void;
  searchAgain(): void;
  close(): void;
}

/** While the bar is shown: tells it what was found, and follows its window. Answers the call that stops it. */
export function followSearchedPage({ window, barPage, place, searchAgain, close }: FollowParts): Off {
  const { page } = window;
  const offs = [
    page.onFindResult(({ final, active, matches }) => {
      const result: FindBarResult = { active, matches };
      if (final) barPage.send(BRIDGE_CHANNELS.findBarResult, result);
    }),
    window.onResized(place),
    // A move between apps shows another screen in the same document.
    page.onMovedInside(searchAgain),
    page.onNewDocument(close),
  ];
  return () => {
    for (const off of offs) off();
  };
}
