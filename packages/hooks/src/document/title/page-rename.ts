import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { passesLater } from '@velmora/core/http/passes-later';

export const RENAME_WAIT_MS = 600;

export type OnRenamed = (title: string, pageId: string, editedAt: string | null) => void;

export interface FailedRename {
  title: string;
  error: unknown;
}

export interface PageRenameParts {
  pageId(): string;
  /** The title from which the box starts. It is read once. */
  savedTitle(): string;
  draft(): string;
  /** Returns the page's edit time. */
  rename(pageId: string, title: string): Promise<string | null>;
  onRenamed: OnRenamed;
  onFailedChanged?(failure: FailedRename | null): void;
  timers?: Pick<Timers, 'after'>;
}

export interface PageRename {
  schedule(): void;
  /** Drops what waits. `siteTitle` is a title that the site holds without a rename from here. */
  cancel(siteTitle?: string): void;
  /** Takes a title that somebody else gave the page. Returns false if the draft holds words that differ from ours. */
  follow(siteTitle: string): boolean;
  /** Resolves once every send so far has ended. Never rejects. */
  sendNow(): Promise<void>;
  /** Whether the site may lack the draft: a send waits, is out or has failed. */
  waiting(): boolean;
  /** Whether a window that closes now may lose the draft: its send has failed, or must wait for another. */
  mayBeLost(): boolean;
  /** Sends what waits. Returns the rename that is still not made after that send, if any. */
  dispose(): Promise<FailedRename | null>;
}

/**
 * Renames a page after a pause in the typing, one send after another. A draft is compared with the title that this
 * box sent last, never with the row: the row may hold a colleague's rename, or may not hold our own yet.
 */
export function createPageRename(parts: PageRenameParts): PageRename {
  const { timers = systemTimers } = parts;
  /** Null after a failure, when nobody knows which title the site holds. */
  let lastSent: string | null = parts.savedTitle().trim();
  let failure: (FailedRename & { inARow: number }) | null = null;
  let cancelTimer: (() => void) | null = null;
  let line: Promise<void> | null = null;

  function stopWait(): void {
    cancelTimer?.();
    cancelTimer = null;
  }

  function startWait(ms: number): void {
    stopWait();
    cancelTimer = timers.after(ms, send);
  }

  function send(): void {
    stopWait();
    const pageId = parts.pageId();
    // An emptied box sends nothing of its own, but a title that failed before is still owed.
    const title = parts.draft().trim() || failure?.title;
    if (!title) return;
    // With no other send out, this one goes at once and not after a promise: a window that is closing would not get
    // that far.
    const own = (line ? line.then(() => deliver(pageId, title)) : deliver(pageId, title)).then(() => {
      if (line === own) line = null;
    });
    line = own;
  }

  async function deliver(pageId: string, title: string): Promise<void> {
    if (title === lastSent) return;
    lastSent = title;
    try {
      parts.onRenamed(title, pageId, await parts.rename(pageId, title));
      setFailure(null);
    } catch (error) {
      console.error('Failed to rename the page', error);
      if (lastSent !== title) return;
      lastSent = null;
      const inARow = (failure?.inARow ?? 0) + 1;
      setFailure({ title, error, inARow });
      if (passesLater(error) && !cancelTimer) startWait(doublingWaitMs(inARow));
    }
  }

  function setFailure(next: typeof failure): void {
    failure = next;
    parts.onFailedChanged?.(next);
  }

  async function sendNow(): Promise<void> {
    if (cancelTimer || (failure && !line)) send();
    await line;
  }

  return {
    schedule: () => startWait(RENAME_WAIT_MS),
    cancel(siteTitle) {
      stopWait();
      setFailure(null);
      if (siteTitle === undefined) return;
      lastSent = line ? null : siteTitle.trim();
      // A send that is still out may land on top of that title, so the draft has to follow it.
      if (line) startWait(0);
    },
    follow(siteTitle) {
      if (cancelTimer || line || failure || parts.draft().trim() !== lastSent) return false;
      lastSent = siteTitle.trim();
      return true;
    },
    sendNow,
    waiting: () => cancelTimer !== null || line !== null || failure !== null,
    mayBeLost: () => failure !== null || (line !== null && parts.draft().trim() !== lastSent),
    async dispose() {
      await sendNow();
      stopWait();
      return failure;
    },
  };
}
