import { strandedViewsOf, type StrandedViews } from '@velmora/core/permission/stranded-views';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** With `deletesViews` the request carries `withViewDeletionAnswer` of its body. */
export type SendChange<Change> = (change: Change, deletesViews: boolean) => Promise<unknown>;

export interface ViewDeletionState<Change> {
  stranded: { target: Change; views: StrandedViews } | null;
}

export interface ViewDeletionFlow<Change> {
  store: StoreApi<ViewDeletionState<Change>>;
  /** Returns false for a change that is held. Rejects with every failure but the one that it turns into the question. */
  send(change: Change, deletesViews?: boolean): Promise<boolean>;
  confirm(): Promise<boolean>;
  cancel(): void;
}

/**
 * Holds a change that the site refused because it would delete views, until the person has answered. Only the outcome
 * of that very change closes its question; `keyOf` tells which thing a change is for. A second question waits its turn.
 */
export function createViewDeletionFlow<Change>(
  sendChange: SendChange<Change>,
  keyOf: (change: Change) => unknown = (change) => change,
): ViewDeletionFlow<Change> {
  type Held = NonNullable<ViewDeletionState<Change>['stranded']>;
  const store = createStore<ViewDeletionState<Change>>(() => ({ stranded: null }));
  let line: Held[] = [];

  const hold = (next: Held[]) => {
    line = next;
    store.setState({ stranded: line[0] ?? null });
  };
  const placeOf = (target: Change) => line.findIndex((held) => keyOf(held.target) === keyOf(target));
  const drop = (target: Change) => hold(line.filter((_, at) => at !== placeOf(target)));

  async function send(target: Change, deletesViews = false) {
    try {
      await sendChange(target, deletesViews);
    } catch (failure) {
      const views = deletesViews ? null : strandedViewsOf(failure);
      if (!views) {
        drop(target);
        throw failure;
      }
      const at = placeOf(target);
      hold(at < 0 ? [...line, { target, views }] : line.with(at, { target, views }));
      return false;
    }
    drop(target);
    return true;
  }

  return {
    store,
    send,
    async confirm() {
      const { stranded } = store.getState();
      return stranded !== null && send(stranded.target, true);
    },
    cancel: () => hold(line.slice(1)),
  };
}
