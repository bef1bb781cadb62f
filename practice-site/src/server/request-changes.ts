import { AsyncLocalStorage } from 'node:async_hooks';

/** Takes back all changes of a request that is refused or fails. */
export interface RequestChanges {
  /** Runs a route. If it throws or its reply counts as refused, its changes are taken back, the latest first. */
  allOrNothing<Reply>(
    handle: () => Reply | Promise<Reply>,
    isRefused: (reply: Reply) => boolean,
  ): Promise<Reply>;
  /** Notes how to undo a change that was just made, in case the request is refused. */
  noteUndo(undo: () => void): void;
  /** Does what cannot be taken back, such as sending an event, as soon as the request has succeeded. */
  onSuccess(act: () => void): void;
  /** Does something once the request has ended, whichever way. One function runs once, however often it is given. */
  onEnd(act: () => void): void;
  /** Runs work that does not belong to the request which starts it. */
  outsideRequest<Result>(work: () => Result): Result;
}

interface Changes {
  undos: (() => void)[];
  acts: (() => void)[];
  ends: Set<() => void>;
  /**
   * True once the request has ended. Work that its route did not wait for may go on, but its changes are no longer
   * noted.
   */
  isSettled: boolean;
}

/** All sites of a process share one storage, because Node updates every storage that was ever used at each promise. */
const storage = new AsyncLocalStorage<Changes | null>();

export function createRequestChanges(): RequestChanges {
  const underWay = () => {
    const changes = storage.getStore();
    return changes && !changes.isSettled ? changes : null;
  };

  const takeBack = (changes: Changes) =>
    storage.run(changes, () => {
      // Taking a change back calls the table's listeners. What they write then is noted too, and taken back next.
      for (let last; (last = changes.undos.pop());) last();
      changes.isSettled = true;
    });
  const keep = (changes: Changes) => {
    changes.isSettled = true;
    for (const act of changes.acts) act();
  };

  return {
    async allOrNothing(handle, isRefused) {
      const changes: Changes = { undos: [], acts: [], ends: new Set(), isSettled: false };
      try {
        const reply = await storage.run(changes, handle);
        (isRefused(reply) ? takeBack : keep)(changes);
        return reply;
      } catch (error) {
        takeBack(changes);
        throw error;
      } finally {
        for (const end of changes.ends) end();
      }
    },
    noteUndo: (undo) => void underWay()?.undos.push(undo),
    onSuccess(act) {
      const changes = underWay();
      if (changes) changes.acts.push(act);
      else act();
    },
    onEnd(act) {
      const changes = underWay();
      if (changes) changes.ends.add(act);
      else act();
    },
    outsideRequest: (work) => storage.run(null, work),
  };
}
