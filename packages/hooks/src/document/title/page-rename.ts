import { logError } from '@velmora/core/http/log-error';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { isRetryable } from '@velmora/core/http/is-retryable';

const RENAME_WAIT_MS = 600;

export type OnRenamed = (title: string, pageId: string, editedAt: string | null) => void;

export interface FailedRename {
  title: string;
  error: unknown;
}

export interface PageRenameParts {
  /** The saved title when the page is opened. */
  savedTitle: string;
  draft(): string;
  /** Resolves to the title that the page has afterwards, which may be a colleague's. */
  rename(title: string): Promise<string>;
  onFailedChanged?(failure: FailedRename | null): void;
  timers?: Pick<Timers, 'after'>;
}

export interface PageRename {
  schedule(): void;
  /** Cancels the waiting rename. `siteTitle` is the new title of the site, if it was not set from here. */
  cancel(siteTitle?: string): void;
  /**
   * Must be called with a title that somebody else has given the page. Returns false if it must not be shown, because
   * the person has typed something else.
   */
  follow(siteTitle: string): boolean;
  /** Resolves when all requests so far have ended. Never rejects. */
  sendNow(): Promise<void>;
  isSending(): boolean;
  /** Whether the site may lack the typed title, because its request is waiting, is running or has failed. */
  waiting(): boolean;
  /**
   * Whether the typed title may be lost if the window is closed now, because its request has failed or must wait for
   * another one.
   */
  mayBeLost(): boolean;
  /** Sends the waiting rename. Returns the one that has failed, if there is one. */
  dispose(): Promise<FailedRename | null>;
}

/**
 * Renames a page after a pause in the typing, with one request after another. The typed title is compared with the one
 * that was last sent, and not with the row, which may contain a colleague's title or not yet the newest one.
 */
export function createPageRename(parts: PageRenameParts): PageRename {
  const { timers = systemTimers } = parts;
  /** Null after a failure, because the title of the site is then unknown. */
  let lastSent: string | null = parts.savedTitle.trim();
  let failure: (FailedRename & { inARow: number }) | null = null;
  let cancelTimer: (() => void) | null = null;
  let lastRequest: Promise<void> | null = null;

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
    // An empty title is never sent, but one that has failed before is repeated.
    const title = parts.draft().trim() || failure?.title;
    if (!title) return;
    // If no other request is running, this one is sent synchronously, because a window that is being closed would not
    // wait for a promise.
    const own = (lastRequest ? lastRequest.then(() => deliver(title)) : deliver(title)).then(() => {
      if (lastRequest === own) lastRequest = null;
    });
    lastRequest = own;
  }

  async function deliver(title: string): Promise<void> {
    if (title === lastSent) return;
    lastSent = title;
    try {
      const titleNow = await parts.rename(title);
      if (lastSent === title) lastSent = titleNow;
      setFailure(null);
    } catch (error) {
      logError('Failed to rename the page', error);
      if (lastSent !== title) return;
      lastSent = null;
      const inARow = (failure?.inARow ?? 0) + 1;
      setFailure({ title, error, inARow });
      if (isRetryable(error) && !cancelTimer) startWait(doublingWaitMs(inARow));
    }
  }

  function setFailure(next: typeof failure): void {
    failure = next;
    parts.onFailedChanged?.(next);
  }

  async function sendNow(): Promise<void> {
    if (cancelTimer || (failure && !lastRequest)) send();
    await lastRequest;
  }

  return {
    schedule: () => startWait(RENAME_WAIT_MS),
    cancel(siteTitle) {
      stopWait();
      setFailure(null);
      if (siteTitle === undefined) return;
      lastSent = lastRequest ? null : siteTitle.trim();
      // A running request may overwrite this title, so the typed one must be sent again afterwards.
      if (lastRequest) startWait(0);
    },
    follow(siteTitle) {
      if (cancelTimer || lastRequest || failure || parts.draft().trim() !== lastSent) return false;
      lastSent = siteTitle.trim();
      return true;
    },
    sendNow,
    isSending: () => lastRequest !== null,
    waiting: () => cancelTimer !== null || lastRequest !== null || failure !== null,
    mayBeLost: () => failure !== null || (lastRequest !== null && parts.draft().trim() !== lastSent),
    async dispose() {
      await sendNow();
      stopWait();
      return failure;
    },
  };
}
