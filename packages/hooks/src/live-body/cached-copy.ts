import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { passesLater } from '@velmora/core/http/passes-later';

type MaybeBody = BodyDoc | null | undefined;
type ReadBody = () => MaybeBody | Promise<MaybeBody>;

export interface CachedCopyOptions {
  /** Rejects when the body was not saved. */
  save(json: BodyDoc): Promise<unknown>;
  /**
   * Asked before each save. False leaves the body waiting for the next change, flush or stop. A rejection counts as a
   * failed save.
   */
  mayStart?(): boolean | Promise<boolean>;
  /** The body as it is when a save goes out. Without one, it is as it was queued. */
  readNow?(): MaybeBody;
  waitMs?: number;
  alreadySaved?: MaybeBody;
  timers?: Pick<Timers, 'after'>;
}

export interface CachedCopy {
  queueSave(json: MaybeBody): void;
  /** `read` is called when the wait ends, so a key press costs no JSON. */
  queueRead(read: ReadBody): void;
  /** The site holds this body. Given none, the next body is saved whatever it is. */
  markSaved(json?: MaybeBody): void;
  /** Saves what waits now. Settles when that save has ended, and never rejects. */
  flush(): Promise<void>;
  waiting(): boolean;
  /** Like `flush`, but nothing is taken after it. What `mayStart` holds back then goes with a later flush. */
  stop(): Promise<void>;
}

export const shouldSave = (previous: MaybeBody, next: MaybeBody) =>
  JSON.stringify(previous) !== JSON.stringify(next);

/** Saves a body's JSON beside its log, for previews and the search: after a quiet wait, and one save at a time. */
export function createCachedCopy(options: CachedCopyOptions): CachedCopy {
  const { save, mayStart, waitMs = 800, timers = systemTimers } = options;
  const inTurn = createOneAfterAnother();
  const newest = createLatestGate();
  const copy = { saved: options.alreadySaved, inTheAir: null as MaybeBody, waiting: null as MaybeBody };
  const reads = { waiting: null as ReadBody | null, promised: 0 };
  let cancelWait = () => {};
  let failuresInARow = 0;
  let isStopped = false;

  function take(json: MaybeBody): void {
    // A save in the air is about to replace the saved body, so a return to that one must be saved too.
    if (json) copy.waiting = copy.inTheAir || shouldSave(copy.saved, json) ? json : null;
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
      // This is newer than anything that a queued read would bring.
      if (now) reads.waiting = null;
      const json = now ?? copy.waiting;
      copy.waiting = null;
      if (!shouldSave(copy.saved, json)) return;
      copy.inTheAir = json;
      await save(json);
      copy.saved = json;
      failuresInARow = 0;
    } catch (error) {
      copy.waiting ??= copy.inTheAir;
      console.error('Failed to save the cached copy', error);
      if (passesLater(error)) waitAgain(doublingWaitMs(++failuresInARow));
    } finally {
      copy.inTheAir = null;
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
