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
  const reportedBy = new Map<ShellWindow, Set<string>>();

  return {
    workGoesOn(window, conversationId) {
      reportedBy.set(window, (reportedBy.get(window) ?? new Set<string>()).add(conversationId));
      onChange();
    },
    workEnds(window, conversationId) {
      if (reportedBy.get(window)?.delete(conversationId)) onChange();
    },
    windowClosed(window) {
      const reported = reportedBy.get(window);
      reportedBy.delete(window);
      if (reported?.size) onChange();
    },
    holds: (page) =>
      [...reportedBy.values()]
        .flatMap((conversations) => [...conversations])
        .some((conversationId) => browser.pagesOf(conversationId).some(({ driver }) => driver === page)),
  };
}
