import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowCreation } from './row-creation';

export interface RowTitleOptions {
  /** The title when the dialog was opened. */
  stored: string;
  canEdit(): boolean;
  creation: RowCreation;
  queue(words: string): void;
}

/** The text in the title input, and which version of it is saved. */
export interface RowTitle {
  store: StoreApi<{
    draft: string;
    /** Whether the person has typed in this dialog. */
    typed: boolean;
    /** The title that was passed to the save, until its response has come. */
    queued: string | null;
  }>;
  type(words: string): void;
  /** Applies the title of a row that was read. Text that the person has typed since stays in the input. */
  takeFromRow(title: string): void;
  /** Shows the Default Value of a new row. It is sent when the row exists. */
  seed(title: string): void;
  /**
   * Called when the site has saved `words`. `asStored` may have been trimmed. `isOutdated` is true if something that was
   * typed since is still to be sent, which may be the same words again.
   */
  saved(words: string, asStored: string, isOutdated: boolean): void;
  /** Whether the site may lack something that was typed. */
  isUnsent(): boolean;
}

export function createRowTitle({ stored, canEdit, creation, queue }: RowTitleOptions): RowTitle {
  const store = createStore(() => ({ draft: stored, typed: false, queued: null as string | null }));
  const queuedNow = () => store.getState().queued;
  let atSite = stored;
  /** The text in the input that equals `atSite`, except for spaces that the site has removed. */
  let agreed = stored;
  let seeded: string | null = null;

  function send(words: string): void {
    store.setState({ queued: words });
    queue(words);
  }

  creation.store.subscribe(({ createdId }, before) => {
    if (createdId === null || before.createdId !== null) return;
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
      // An older title may still be being saved, so going back to the saved title must be sent too.
      if (words !== agreed || queuedNow() !== null) send(words);
    },
    takeFromRow(title) {
      // The input may contain the same title with a space at its end, which must not disappear while the person types.
      if (title === atSite) return;
      atSite = title;
      if (queuedNow() !== null || store.getState().draft !== agreed) return;
      agreed = title;
      store.setState({ draft: title });
    },
    seed(title) {
      // The title box has the focus before this is called, so the person may have begun to type.
      if (store.getState().typed) return;
      seeded = title;
      store.setState({ draft: title });
    },
    saved(words, asStored, isOutdated) {
      atSite = asStored;
      agreed = words;
      if (!isOutdated) store.setState({ queued: null });
    },
    isUnsent: () => queuedNow() !== null,
  };
}
