import type { ShellWindow } from '../../desktop-shell/desktop-shell';
import type { PageDriver } from '../tab-page/page-driver';
import type { ChromeTabs } from '../tabs/chrome-tabs';

/**
 * Knows in which conversations the agent is working. A conversation counts for as long as any Program Window reports
 * it.
 */
export interface WorkingConversations {
  workGoesOn(window: ShellWindow, conversationId: string): void;
  workEnds(window: ShellWindow, conversationId: string): void;
  windowClosed(window: ShellWindow): void;
  /** Whether the page is a tab of a working conversation. */
  holds(page: PageDriver): boolean;
}

export function createWorkingConversations(
  browser: Pick<ChromeTabs, 'pagesOf'>,
  onChange: () => void,
): WorkingConversations {
  const toldBy = new Map<ShellWindow, Set<string>>();

  return {
    workGoesOn(window, conversationId) {
      toldBy.set(window, (toldBy.get(window) ?? new Set<string>()).add(conversationId));
      onChange();
    },
    workEnds(window, conversationId) {
      if (toldBy.get(window)?.delete(conversationId)) onChange();
    },
    windowClosed(window) {
      const told = toldBy.get(window);
      toldBy.delete(window);
      if (told?.size) onChange();
    },
    holds: (page) =>
      [...toldBy.values()]
        .flatMap((conversations) => [...conversations])
        .some((conversationId) => browser.pagesOf(conversationId).some(({ driver }) => driver === page)),
  };
}
