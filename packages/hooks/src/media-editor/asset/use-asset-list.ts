import { useStore } from 'zustand';
import type { AssetState, AssetStore } from './asset-store';

/** Selects a value from the store of the 資源 tab. */
export const useAssetList = <Value>(store: AssetStore, selector: (state: AssetState) => Value): Value =>
  useStore(store, selector);
