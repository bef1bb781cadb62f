import { createStore, type StoreApi } from 'zustand/vanilla';

export interface AssetSelection {
  /** The 資源 tab is in its 管理 mode. */
  manageMode: boolean;
  /** The ids of the picked assets, in the order picked. The list may no longer hold each of them. */
  selected: ReadonlySet<string>;

  /** Leaving the mode lets go of the picks. */
  toggleManageMode(): void;
  toggle(id: string): void;
  selectAll(ids: Iterable<string>): void;
  clear(): void;
  /** For picks that a batch has dealt with. What was picked meanwhile stays. */
  release(ids: Iterable<string>): void;
}

export type AssetSelectionStore = StoreApi<AssetSelection>;

export function createAssetSelectionStore(): AssetSelectionStore {
  return createStore<AssetSelection>()((set, get) => ({
    manageMode: false,
    selected: new Set(),

    toggleManageMode() {
      const { manageMode, selected } = get();
      set({ manageMode: !manageMode, selected: manageMode ? new Set() : selected });
    },
    toggle(id) {
      const selected = new Set(get().selected);
      if (!selected.delete(id)) selected.add(id);
      set({ selected });
    },
    selectAll: (ids) => set({ selected: new Set(ids) }),
    clear: () => set({ selected: new Set() }),
    release(ids) {
      const selected = new Set(get().selected);
      for (const id of ids) selected.delete(id);
      set({ selected });
    },
  }));
}
