import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createListeners } from '@velmora/core/async/listeners';

/** Tells a page's list of rows from its next one, which has another view, search, filter or order. */
export interface ShownList {
  /** The rows on screen are now the answer to this question. */
  answered(question: unknown): void;
  /** Calls the listener when another list is on screen. Returns the function that unsubscribes it. */
  onOther(listener: () => void): () => void;
}

export function createShownList(): ShownList {
  const listeners = createListeners();
  let shown: unknown = null;
  return {
    answered(question) {
      const isSame = holdsSameData(question, shown);
      shown = question;
      if (!isSame) listeners.tell();
    },
    onOther: listeners.on,
  };
}
