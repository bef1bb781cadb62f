import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createListeners } from '@velmora/core/async/listeners';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The list that a request asks for. */
export interface AskedList {
  /** What selects the rows, such as the view and the Row State. */
  rows: { filter: unknown; search: string };
  /** Their order and groups. */
  arrangement: unknown;
}

/** Which list the rows on the screen belong to. The page may already have requested another one. */
export interface ShownList {
  /** `areCopies` tells whether the rows are copies from this device, to which no filter or search was applied. */
  store: StoreApi<{ areCopies: boolean }>;
  /** Called when the rows for this request are shown. */
  answered(asked: AskedList | null): void;
  /**
   * Whether the rows on the screen are those of another view, filter or search. They must then be removed if the
   * requested ones could not be read, because they would look like the result.
   */
  showsOtherRowsThan(asked: AskedList | null): boolean;
  /**
   * Calls the listener when the shown list has another view, search, filter or order. Returns the function that
   * unsubscribes it.
   */
  onOther(listener: () => void): () => void;
}

export function createShownList(isOnline: () => boolean): ShownList {
  const listeners = createListeners();
  const store = createStore(() => ({ areCopies: false }));
  let shown: AskedList | null = null;
  return {
    store,
    answered(asked) {
      const isSame = holdsSameData(asked, shown);
      shown = asked;
      store.setState({ areCopies: !isOnline() });
      if (!isSame) listeners.tell();
    },
    showsOtherRowsThan: (asked) => !holdsSameData(asked?.rows, shown?.rows),
    onOther: listeners.on,
  };
}
