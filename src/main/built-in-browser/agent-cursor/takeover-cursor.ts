/*
 * Has the cursor step aside on the pages that a conversation has when its takeover starts to wait,
 * and come back on those pages when it ends, from a list kept for each conversation.
 */
import type { PageDriver } from '../tab-page/page-driver';
import type { ChromeTabs } from '../tabs/chrome-tabs';
import type { ChromeCursor } from './chrome-cursor';

/** Keeps the cursor off a conversation's pages while the agent waits for the person to act in them. */
export interface TakeoverCursor {
  takeoverWaits(conversationId: string): void;
  takeoverEnds(conversationId: string): void;
}

export function createTakeoverCursor(
  browser: Pick<ChromeTabs, 'pagesOf'>,
  cursor: Pick<ChromeCursor, 'stepAside' | 'comeBack'>,
): TakeoverCursor {
  const keptAside = new Map<string, PageDriver[]>();

  return {
    takeoverWaits(conversationId) {
      const pages = browser.pagesOf(conversationId).map(({ driver }) => driver);
      // A repeated wait replaces the list. A page that has left the conversation must get its
      // cursor back first, or it would be forgotten.
      for (const page of keptAside.get(conversationId) ?? []) {
        if (!pages.includes(page)) cursor.comeBack(page);
      }
      keptAside.set(conversationId, pages);
      for (const page of pages) cursor.stepAside(page);
    },
    takeoverEnds(conversationId) {
      for (const page of keptAside.get(conversationId) ?? []) cursor.comeBack(page);
      keptAside.delete(conversationId);
    },
  };
}
