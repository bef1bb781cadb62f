import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import type { AssetCounts, AssetPageMeta } from '@velmora/core/media-editor/asset/asset-endpoints';
import { withReplaced } from '@velmora/core/media-editor/media-groups';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type AssetList, assetListSlice } from './asset-list-slice';
import { createRowsSinceRead } from './rows-since-read';

/** A file that is being uploaded, as the grid shows it. */
export interface UploadingCard {
  tempId: string;
  status: 'uploading' | 'error';
  progress?: number;
}

export interface AssetState extends AssetList {
  totalCount: number;
  counts: AssetCounts;
  /** Sorted from new to old. */
  uploading: readonly UploadingCard[];

  setAssetCounts(meta: AssetPageMeta): void;
  /** The returned function tells whether this read of the counts is still the newest one. */
  beginCountRead(): () => boolean;
  prepend(asset: Asset): void;
  replace(asset: Asset): void;
  drop(id: string): void;
  placeIn(id: string, favoriteId: string | null): void;
  addUploading(tempIds: readonly string[]): void;
  setUploadProgress(tempId: string, percent: number): void;
  markUploadFailed(tempId: string): void;
  dropUploading(tempId: string): void;
}

export type AssetStore = StoreApi<AssetState>;

export interface AssetStoreParts {
  /** Called with the number of rows in the 資源 tab whenever it changes. */
  setCount(count: number): void;
  withFiles: boolean;
}

/** Creates the store of the 資源 tab. */
export function createAssetStore({ setCount, withFiles }: AssetStoreParts): AssetStore {
  const store = createStore<AssetState>()((set, get) => {
    const list = assetListSlice(set, get, { withFiles });
    const sinceRead = createRowsSinceRead();
    const countReads = createLatestGate();
    /** The number of rows that may have disappeared from the site's list since the current read began. */
    let goneSinceRead = 0;

    const movedUp = (rows: number) => ({ rowsPassed: Math.max(0, get().rowsPassed - rows) });
    // A changed row may also have disappeared from the site's list, because it no longer matches the filter. If this
    // counts too many, the next page only repeats a row, which is then skipped by its id.
    const setRows = (assets: readonly Asset[]) => {
      goneSinceRead += 1;
      set({ assets, ...movedUp(1) });
    };
    const replace = (asset: Asset) => {
      sinceRead.change(asset);
      setRows(withReplaced(get().assets, asset));
    };

    const changeCard = (tempId: string, change: Partial<UploadingCard>) =>
      set({
        uploading: get().uploading.map((card) => (card.tempId === tempId ? { ...card, ...change } : card)),
      });

    return {
      ...list,
      totalCount: 0,
      counts: { all: 0, uncategorized: 0, temporary: 0 },
      uploading: [],

      beginRead(kind) {
        if (kind === 'first') sinceRead.begin();
        goneSinceRead = 0;
        return list.beginRead(kind);
      },
      addRows(kind, { data, meta }) {
        get().setAssetCounts(meta);
        const rows = sinceRead.broughtUpToDate(data);
        const isFirst = kind === 'first';
        list.addRows(kind, { data: isFirst ? [...sinceRead.missingIn(rows), ...rows] : rows, meta });
        set(movedUp(goneSinceRead));
      },
      setAssetCounts: ({ counts, total }) => set({ counts, totalCount: total }),
      beginCountRead: countReads.begin,
      // A first page that was read meanwhile may already contain the asset.
      prepend(asset) {
        sinceRead.add(asset);
        set({ assets: [asset, ...get().assets.filter(({ id }) => id !== asset.id)] });
      },
      replace,
      drop(id) {
        sinceRead.remove(id);
        setRows(get().assets.filter((asset) => asset.id !== id));
      },
      placeIn(id, favoriteId) {
        const asset = get().assets.find((row) => row.id === id);
        if (asset) replace({ ...asset, ai_image_favorite_id: favoriteId });
      },

      addUploading(tempIds) {
        const cards = tempIds.map((tempId): UploadingCard => ({ tempId, status: 'uploading' }));
        set({ uploading: [...cards, ...get().uploading] });
      },
      setUploadProgress: (tempId, progress) => changeCard(tempId, { progress }),
      markUploadFailed: (tempId) => changeCard(tempId, { status: 'error' }),
      dropUploading: (tempId) => set({ uploading: get().uploading.filter((card) => card.tempId !== tempId) }),
    };
  });

  const isUploading = () => store.getState().uploading.some(({ status }) => status === 'uploading');
  pageUnsavedWork.hold(unsentEdits(isUploading));
  store.subscribe(({ assets, listed }, before) => {
    // The tab always lists every kind of asset. Only 選擇圖片 of the image editor restricts the list while it is open, and
    // that number must not be shown.
    if (assets !== before.assets && !listed?.type) setCount(assets.length);
  });
  return store;
}
