import { createLateRows } from '@velmora/core/async/late-rows';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { defaultRefusalWords, SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Returns the value of 公開 that the site has stored. */
export type SavePublic = (next: boolean) => Promise<boolean>;

export interface PublicBoxState {
  value: boolean;
  saving: boolean;
  /** Empty if there is no error. */
  error: string;
}

export interface PublicBox {
  store: StoreApi<PublicBoxState>;
  /** Applies the value after the item was read again. */
  follow(value: boolean): void;
  /** Returns whether the value was saved. The switch must be disabled while `saving` is true. */
  toggle(next: boolean): Promise<boolean>;
}

/**
 * The switch 公開分享, which is saved as soon as it is changed. `isShown` returns whether it is still mounted. If it is not,
 * a refusal is told in a toast, because the person may think that nobody else can read the page any more.
 */
export function createPublicBoxStore(start: boolean, save: SavePublic, isShown: () => boolean): PublicBox {
  const store = createStore<PublicBoxState>(() => ({ value: start, saving: false, error: '' }));
  const lateRows = createLateRows();
  let valueIfRefused = start;
  /** The value of a save whose response was lost. If a later read returns it, the save has succeeded. */
  let unsure: boolean | null = null;

  return {
    store,
    follow(value) {
      if (lateRows.isLate('public', String(value))) return;
      valueIfRefused = value;
      store.setState({ value, ...(value === unsure && { error: '' }) });
    },
    async toggle(next) {
      valueIfRefused = store.getState().value;
      unsure = null;
      lateRows.pressed('public', String(next));
      store.setState({ value: next, saving: true, error: '' });
      try {
        store.setState({ value: await save(next), saving: false });
        return true;
      } catch (failure) {
        if (mayHaveBeenDone(failure)) unsure = next;
        const isDone = valueIfRefused === unsure;
        const error = isDone ? '' : defaultRefusalWords(failure);
        store.setState({ value: valueIfRefused, saving: false, error });
        if (error && !isShown())
          pageUnsavedWork.offerTypedText('', lateRefusalOf(SHARE_TAB_WORDS.public, error));
        return isDone;
      }
    },
  };
}
