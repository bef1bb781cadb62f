import { strandedViewsOf, type StrandedViews } from '@velmora/core/permission/stranded-views';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** With `deletesViews` the request carries `withViewDeletionAnswer` of its body. */
export type SendChange<Change> = (change: Change, deletesViews: boolean) => Promise<unknown>;

export interface ViewDeletionState<Change> {
  stranded: { target: Change; views: StrandedViews } | null;
}

export interface ViewDeletionFlow<Change> {
  store: StoreApi<ViewDeletionState<Change>>;
  /** Rejects with every failure but the one that it turns into the question. */
  send(change: Change, deletesViews?: boolean): Promise<void>;
  confirm(): Promise<void>;
  cancel(): void;
}

/** Holds a change that the site refused because it would delete views, until the person has answered. */
export function createViewDeletionFlow<Change>(sendChange: SendChange<Change>): ViewDeletionFlow<Change> {
  const store = createStore<ViewDeletionState<Change>>(() => ({ stranded: null }));
  const cancel = () => store.setState({ stranded: null });

  async function send(target: Change, deletesViews = false) {
    try {
      await sendChange(target, deletesViews);
      cancel();
    } catch (failure) {
      const views = deletesViews ? null : strandedViewsOf(failure);
      store.setState({ stranded: views && { target, views } });
      if (!views) throw failure;
    }
  }

  return {
    store,
    send,
    async confirm() {
      const { stranded } = store.getState();
      if (stranded) await send(stranded.target, true);
    },
    cancel,
  };
}
