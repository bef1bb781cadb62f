import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { defaultRefusalWords } from '@velmora/core/sharing/share-words';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Returns the 公開 that the site wrote. */
export type SavePublic = (next: boolean) => Promise<boolean>;

export interface PublicBoxState {
  value: boolean;
  saving: boolean;
  /** Empty when there is none. */
  error: string;
}

export interface PublicBox {
  store: StoreApi<PublicBoxState>;
  /** Takes the value that a new read of the thing brought. */
  follow(value: boolean): void;
  /** Returns whether the save landed. Saves are not queued: turn the switch off while `saving`. */
  toggle(next: boolean): Promise<boolean>;
}

/** The 公開分享 switch, which saves the moment it changes. */
export function createPublicBoxStore(
  start: boolean,
  save: SavePublic,
  refusalWords: (failure: unknown) => string = defaultRefusalWords,
): PublicBox {
  const store = createStore<PublicBoxState>(() => ({ value: start, saving: false, error: '' }));
  let valueIfRefused = start;
  /** The value of a save whose response was lost. A new read that brings it shows that the site has it. */
  let unsure: boolean | null = null;

  return {
    store,
    follow(value) {
      valueIfRefused = value;
      store.setState({ value, ...(value === unsure && { error: '' }) });
    },
    async toggle(next) {
      valueIfRefused = store.getState().value;
      unsure = null;
      store.setState({ value: next, saving: true, error: '' });
      try {
        store.setState({ value: await save(next), saving: false });
        return true;
      } catch (failure) {
        if (mayHaveBeenDone(failure)) unsure = next;
        const isDone = valueIfRefused === unsure;
        store.setState({ value: valueIfRefused, saving: false, error: isDone ? '' : refusalWords(failure) });
        return isDone;
      }
    },
  };
}
