import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { logError } from '@velmora/core/http/log-error';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { isRetryable } from '@velmora/core/http/is-retryable';

type MaybeBody = BodyDoc | null | undefined;
type ReadBody = () => MaybeBody | Promise<MaybeBody>;

export interface CachedCopyOptions {
  /** Rejects if the body was not saved. */
  save(json: BodyDoc): Promise<unknown>;
  /**
   * Called before each save. If it returns false, the body waits for the next change, `flush` or `stop`. A rejection
   * counts as a failed save.
   */
  mayStart?(): boolean | Promise<boolean>;
  /** Returns the body at the moment of the save. Without it, the body is saved as it was queued. */
  readNow?(): MaybeBody;
  waitMs?: number;
  timers?: Pick<Timers, 'after'>;
}

export interface CachedCopy {
  queueSave(json: MaybeBody): void;
  /** `read` is only called after the pause, so that typing does not convert the body to JSON each time. */
  queueRead(read: ReadBody): void;
  /** Tells that the site has this body. Without a body, the next one is always saved. */
  markSaved(json?: MaybeBody): void;
  /** Saves the waiting body. Resolves when that has ended, and never rejects. */
  flush(): Promise<void>;
  waiting(): boolean;
  /** Like `flush`, but accepts no bodies after that. If `mayStart` prevents the save, a later `flush` can do it. */
  stop(): Promise<void>;
}

const shouldSave = (previous: MaybeBody, next: MaybeBody) =>
  JSON.stringify(previous) !== JSON.stringify(next);

/**
 * Saves the body as JSON in addition to its updates, for previews and the search. It waits for a pause in the typing,
 * and runs one save at a time.
 */
export function createCachedCopy(options: CachedCopyOptions): CachedCopy {
  const { save, mayStart, waitMs = 800, timers = systemTimers } = options;
  const inTurn = createOneAfterAnother();
  const newest = createLatestGate();
  /** `saved` is the last body that was sent, or null if the site may hold another one. */
  const copy = { saved: null as MaybeBody, waiting: null as MaybeBody };
  const reads = { waiting: null as ReadBody | null, promised: 0 };
  let cancelWait = () => {};
  let failuresInARow = 0;
  let isStopped = false;

  function take(json: MaybeBody): void {
    if (json) copy.waiting = shouldSave(copy.saved, json) ? json : null;
  }

  function takeRead(): void {
    const read = reads.waiting;
    if (!read) return;
    reads.waiting = null;
    const isNewest = newest.begin();
    const result = read();
    if (!(result instanceof Promise)) return take(result);

    reads.promised++;
    const body = result.catch(() => null);
    void inTurn(async () => {
      const json = await body;
      reads.promised--;
      if (isNewest()) take(json);
    });
  }

  async function saveWaiting(): Promise<void> {
    if (!copy.waiting) return;
    try {
      if (mayStart && !(await mayStart())) return;
      const now = options.readNow?.();
      // This body is newer than the result of a waiting read.
      if (now) reads.waiting = null;
      const json = now ?? copy.waiting;
      copy.waiting = null;
      if (!shouldSave(copy.saved, json)) return;
      copy.saved = json;
      await save(json).catch((error: unknown) => {
        copy.saved = null;
        copy.waiting ??= json;
        throw error;
      });
      failuresInARow = 0;
    } catch (error) {
      logError('Failed to save the cached copy', error);
      if (isRetryable(error)) waitAgain(doublingWaitMs(++failuresInARow));
    }
  }

  async function flush(): Promise<void> {
    cancelWait();
    takeRead();
    await inTurn(saveWaiting);
  }

  function waitAgain(ms = waitMs): void {
    cancelWait();
    if (!isStopped && (copy.waiting || reads.waiting)) cancelWait = timers.after(ms, () => void flush());
  }

  return {
    flush,
    queueSave(json) {
      if (!json || isStopped) return;
      reads.waiting = null;
      newest.begin();
      take(json);
      waitAgain();
    },
    queueRead(read) {
      if (isStopped) return;
      reads.waiting = read;
      waitAgain();
    },
    markSaved(json) {
      copy.saved = json;
    },
    waiting: () => Boolean(copy.waiting || reads.waiting) || reads.promised > 0,
    stop() {
      const saved = flush();
      isStopped = true;
      return saved;
    },
  };
}
