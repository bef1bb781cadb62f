import { useStore } from 'zustand';
import type { AssetSelection, AssetSelectionStore } from './asset-selection-store';

/** Selects a value from the store of the 管理 mode. */
export const useAssetSelection = <Value>(
  store: AssetSelectionStore,
  selector: (state: AssetSelection) => Value,
): Value => useStore(store, selector);
