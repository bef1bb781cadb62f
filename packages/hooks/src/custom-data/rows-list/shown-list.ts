import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createListeners } from '@velmora/core/async/listeners';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** What a page's rows on screen answer, as the page may ask for others by now. */
export interface ShownList {
  /** Whether they are this device's own copies, which no filter and no search has narrowed. */
  store: StoreApi<{ areCopies: boolean }>;
  /** The rows on screen are now the answer to this question. */
  answered(question: unknown): void;
  /** Calls the listener when a list with another view, search, filter or order is on screen. Returns the function that unsubscribes it. */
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
