import type { AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import { listsFiles, pressAssetCard } from '@velmora/core/asset-picker/asset-picker-rules';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type AssetList, assetListSlice } from '../media-editor/asset/asset-list-slice';
import { loadAssets, loadMoreAssets } from '../media-editor/asset/asset-reads';

export interface AssetPickerState extends AssetList {
  /** In the order of selection. */
  picked: readonly Asset[];
  /** Returns the chosen assets if a click ends the selection, otherwise null. */
  press(asset: Asset): Asset[] | null;
}

export interface AssetPicker {
  request: AssetPickRequest;
  store: StoreApi<AssetPickerState>;
  open(): Promise<void>;
  loadMore(): Promise<void>;
}

/** The state of an open asset picker. It has its own list, so that the 資源 tab does not change. */
export function createAssetPicker({
  http,
  request,
}: {
  http: HttpClient;
  request: AssetPickRequest;
}): AssetPicker {
  const { kinds, most, pictureTypes, fileTypes } = request;
  const onlyKind = kinds.length === 1 ? kinds[0] : undefined;

  const store = createStore<AssetPickerState>()((set, get) => ({
    ...assetListSlice(set, get, {
      kinds: onlyKind ? undefined : kinds,
      withFiles: listsFiles(request),
      imageTypes: pictureTypes,
      fileTypes,
    }),
    picked: [],
    press(asset) {
      const outcome = pressAssetCard(get().picked, asset, most);
      if (outcome.kind === 'answer') return outcome.assets;
      set({ picked: outcome.picked });
      return null;
    },
  }));

  return {
    request,
    store,
    open: () => loadAssets({ assets: store, http }, { type: onlyKind }),
    loadMore: () => loadMoreAssets({ assets: store, http }),
  };
}
