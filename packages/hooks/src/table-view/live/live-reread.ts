import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** The reads resolve to false if they have failed. */
export interface LiveRereadSteps {
  readRows(): Promise<boolean>;
  /** Reads the tables and the views. */
  readLists(): Promise<boolean>;
  /** Whether a dialog is open, during which the tables and views must not change. */
  holdsLists(): boolean;
  /** Called when the rows were read again. */
  ended?(): void;
}

export interface LiveReread {
  /** Returns the function that ends it. */
  start(): () => void;
  rowsChanged(): void;
  listsChanged(): void;
  /**
   * Must be called when the person's permissions may have changed. Reads everything, also while a dialog is open, because
   * that must change too.
   */
  accessChanged(): void;
  /** Must be called when the dialog was closed, so that the tables and views can be read. */
  released(): void;
}

/**
 * Reads the data of a screen again after somebody has changed its tables. The tables and views are read before the
 * rows, and only one update runs at a time. What is requested before the next update begins is combined in it. A read
 * that has failed is repeated, because the next change may be hours away.
 */
export function createLiveReread(
  { readRows, readLists, holdsLists, ended }: LiveRereadSteps,
  timers: Pick<Timers, 'after'> = systemTimers,
): LiveReread {
  const inTurn = createOneAfterAnother();
  let isStarted = false;
  let isWaiting = false;
  let areListsOutdated = false;
  let isAccessOutdated = false;
  let failuresInARow = 0;
  let cancelRetry = () => {};

  const ask = () => {
    cancelRetry();
    if (isWaiting) return;
    isWaiting = true;
    void inTurn(run);
  };

  const run = async () => {
    isWaiting = false;
    let hasFailed = false;
    if (isAccessOutdated || (areListsOutdated && !holdsLists())) {
      const wasAccess = isAccessOutdated;
      areListsOutdated = isAccessOutdated = false;
      hasFailed = !(await readLists());
      areListsOutdated ||= hasFailed;
      isAccessOutdated ||= hasFailed && wasAccess;
    }
    if (await readRows()) ended?.();
    else hasFailed = true;

    failuresInARow = hasFailed ? failuresInARow + 1 : 0;
    if (hasFailed && isStarted && !isWaiting) cancelRetry = timers.after(doublingWaitMs(failuresInARow), ask);
  };

  return {
    start() {
      isStarted = true;
      return () => {
        isStarted = false;
        cancelRetry();
      };
    },
    rowsChanged: ask,
    listsChanged() {
      areListsOutdated = true;
      ask();
    },
    accessChanged() {
      isAccessOutdated = true;
      ask();
    },
    released() {
      if (areListsOutdated && !holdsLists()) ask();
    },
  };
}
