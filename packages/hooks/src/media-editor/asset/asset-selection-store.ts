import { createStore, type StoreApi } from 'zustand/vanilla';

export interface AssetSelection {
  /** Whether the 資源 tab is in its 管理 mode, in which assets can be selected. */
  manageMode: boolean;
  /** The ids of the selected assets, in the order of selection. Some may no longer be in the list. */
  selected: ReadonlySet<string>;

  /** Leaving the mode clears the selection. */
  toggleManageMode(): void;
  toggle(id: string): void;
  selectAll(ids: Iterable<string>): void;
  clear(): void;
  /**
   * Removes assets from the selection after a batch has changed or downloaded them. Those that were selected meanwhile
   * stay.
   */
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
