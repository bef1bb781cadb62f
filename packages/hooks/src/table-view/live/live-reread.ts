import { createOneAfterAnother } from '@velmora/core/async/one-after-another';

export interface LiveRereadSteps {
  readRows(): Promise<unknown>;
  /** Reads the tables and the views. */
  readLists(): Promise<unknown>;
  /** A box stands over the screen, whose lists must not change under it. */
  holdsLists(): boolean;
  /** The rows were read again. */
  ended?(): void;
}

export interface LiveReread {
  rowsChanged(): void;
  listsChanged(): void;
  /** The box that held the lists may have closed. */
  released(): void;
}

/**
 * Reads a screen again after somebody changed its tables: the lists before the rows, and one run after another. What is
 * asked for while a run waits to begin becomes a part of it.
 */
export function createLiveReread({ readRows, readLists, holdsLists, ended }: LiveRereadSteps): LiveReread {
  const inTurn = createOneAfterAnother();
  let waiting: { readsLists: boolean } | null = null;
  let owesLists = false;

  const ask = (readsLists: boolean) => {
    if (waiting) {
      waiting.readsLists ||= readsLists;
      return;
    }
    const next = { readsLists };
    waiting = next;
    // A failed read leaves what the screen shows.
    inTurn(() => run(next)).catch(() => {});
  };

  const run = async (next: { readsLists: boolean }) => {
    waiting = null;
    if (next.readsLists && holdsLists()) owesLists = true;
    else if (next.readsLists) await readLists().catch(() => {});
    await readRows();
    ended?.();
  };

  return {
    rowsChanged: () => ask(false),
    listsChanged: () => ask(true),
    released() {
      if (!owesLists || holdsLists()) return;
      owesLists = false;
      ask(true);
    },
  };
}
