import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowBirth } from './row-birth';

export interface RowTitleOptions {
  /** The title of the row with which the box opens. */
  stored: string;
  canEdit(): boolean;
  birth: RowBirth;
  queue(words: string): void;
}

/** The words in the title box, and which of them the site holds. */
export interface RowTitle {
  store: StoreApi<{
    draft: string;
    /** The person typed in this box. */
    typed: boolean;
  }>;
  type(words: string): void;
  /** Takes the title of a row that came from the site. Words that the person typed since stay in the box. */
  takeFromRow(title: string): void;
  /** Shows the Default Value of a new row, which is sent once the row exists. */
  seed(title: string): void;
  /** The site has saved these words, and may have trimmed them. */
  saved(words: string, asStored: string): void;
  /** Words were typed that the site may not hold. */
  isUnsent(): boolean;
}

export function createRowTitle({ stored, canEdit, birth, queue }: RowTitleOptions): RowTitle {
  const store = createStore(() => ({ draft: stored, typed: false }));
  let atSite = stored;
  /** The words of the box that stand for `atSite`. They may end in a space that the site took off. */
  let agreed = stored;
  /** Handed to the save, and not known to have arrived. */
  let queued: string | null = null;
  let seeded: string | null = null;

  function send(words: string): void {
    queued = words;
    queue(words);
  }

  birth.store.subscribe(({ bornId }, before) => {
    if (bornId === null || before.bornId !== null) return;
    const { draft, typed } = store.getState();
    if (seeded !== null && draft === seeded && !typed) send(seeded);
    seeded = null;
  });

  return {
    store,
    type(words) {
      if (words === store.getState().draft) return;
      if (!canEdit()) return store.setState({ draft: words });
      store.setState({ draft: words, typed: true });
      // An older title may be on its way, so a return to the saved one must be sent too.
      if (words !== agreed || queued !== null) send(words);
    },
    takeFromRow(title) {
      // The box may hold the same title with a space at its end, which must stay while the person types.
      if (title === atSite) return;
      atSite = title;
      if (queued !== null || store.getState().draft !== agreed) return;
      agreed = title;
      store.setState({ draft: title });
    },
    seed(title) {
      seeded = title;
      store.setState({ draft: title });
    },
    saved(words, asStored) {
      atSite = asStored;
      agreed = words;
      if (queued === words) queued = null;
    },
    isUnsent: () => queued !== null,
  };
}
