import { useStore } from 'zustand';
import type { AssetState, AssetStore } from './asset-store';

/** One value of the 資源 list. */
export const useAssetList = <Value>(store: AssetStore, selector: (state: AssetState) => Value): Value =>
  useStore(store, selector);
