import { createOneAfterAnother } from '@velmora/core/async/one-after-another';

export interface LiveRereadSteps {
  readRows(): Promise<unknown>;
  /** Reads the tables and the views. */
  readLists(): Promise<unknown>;
  /** Whether a dialog is open, during which the lists must not change. */
  holdsLists(): boolean;
  /** Called when the rows were read again. */
  ended?(): void;
}

export interface LiveReread {
  rowsChanged(): void;
  listsChanged(): void;
  /** Must be called when the dialog was closed, so that the lists can be read. */
  released(): void;
}

/**
 * Reads the data of a screen again after somebody has changed its tables. The lists are read before the rows, and only
 * one update runs at a time. What is requested before the next update begins is combined in it.
 */
export function createLiveReread({ readRows, readLists, holdsLists, ended }: LiveRereadSteps): LiveReread {
  const inTurn = createOneAfterAnother();
  let waiting: { readsLists: boolean } | null = null;
  let areListsOutdated = false;

  const ask = (readsLists: boolean) => {
    if (waiting) {
      waiting.readsLists ||= readsLists;
      return;
    }
    const next = { readsLists };
    waiting = next;
    // If a read fails, the screen keeps its data.
    inTurn(() => run(next)).catch(() => {});
  };

  const run = async (next: { readsLists: boolean }) => {
    waiting = null;
    if (next.readsLists && holdsLists()) areListsOutdated = true;
    else if (next.readsLists) await readLists().catch(() => {});
    await readRows();
    ended?.();
  };

  return {
    rowsChanged: () => ask(false),
    listsChanged: () => ask(true),
    released() {
      if (!areListsOutdated || holdsLists()) return;
      areListsOutdated = false;
      ask(true);
    },
  };
}
