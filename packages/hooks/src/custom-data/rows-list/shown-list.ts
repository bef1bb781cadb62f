import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createListeners } from '@velmora/core/async/listeners';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Which list the rows on the screen belong to. The page may already have requested another one. */
export interface ShownList {
  /** Whether the rows are copies from this device, to which no filter or search was applied. */
  store: StoreApi<{ areCopies: boolean }>;
  /** Called when the rows for this request are shown. */
  answered(question: unknown): void;
  /**
   * Calls the listener when the shown list has another view, search, filter or order. Returns the function that
   * unsubscribes it.
   */
  onOther(listener: () => void): () => void;
}

export function createShownList(isOnline: () => boolean): ShownList {
  const listeners = createListeners();
  const store = createStore(() => ({ areCopies: false }));
  let shown: unknown = null;
  return {
    store,
    answered(question) {
      const isSame = holdsSameData(question, shown);
      shown = question;
      store.setState({ areCopies: !isOnline() });
      if (!isSame) listeners.tell();
    },
    onOther: listeners.on,
  };
}
