/*
 * Keeps a set of collapsed row ids and writes it as a JSON array under `key` on each change. The
 * storage is read once, when the store is created; from then on the state in memory leads.
 */
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface FoldedIdsState {
  folded: ReadonlySet<string>;
  toggle(id: string): void;
  unfold(id: string): void;
}

export interface FoldedIdsParts {
  key: string;
  storage: Pick<LocalMemory, 'read' | 'write'>;
}

/** The collapsed rows in one group of the sidebar, which the device remembers. */
export function createFoldedIdsStore({ key, storage }: FoldedIdsParts): StoreApi<FoldedIdsState> {
  // Anything stored that is not an array gives an empty set, so all rows start unfolded.
  const stored = parsedJson(storage.read(key) ?? '');

  return createStore<FoldedIdsState>()((set, get) => ({
    folded: new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []),

    toggle(id) {
      // The set is copied so that subscribers get a new reference. `delete` returns false for an
      // id that was not folded, which is then added.
      const folded = new Set(get().folded);
      if (!folded.delete(id)) folded.add(id);
      set({ folded });
      rememberText(storage, key, JSON.stringify([...folded]));
    },

    unfold(id) {
      if (get().folded.has(id)) get().toggle(id);
    },
  }));
}
