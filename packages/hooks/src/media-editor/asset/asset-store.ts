import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import type { AssetCounts, AssetPageMeta } from '@velmora/core/media-editor/asset/asset-endpoints';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type AssetList, assetListSlice } from './asset-list-slice';
import { createRowsSinceRead } from './rows-since-read';

/** The card of a file on its way. */
export interface UploadingCard {
  tempId: string;
  status: 'uploading' | 'error';
  progress?: number;
}

export interface AssetState extends AssetList {
  totalCount: number;
  counts: AssetCounts;
  /** The newest first. */
  uploading: readonly UploadingCard[];

  takeCounts(meta: AssetPageMeta): void;
  /** Returns whether the read of the counts is still the newest one. */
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
  /** Told how many rows the 資源 tab shows, at each change of them. */
  setCount(count: number): void;
  withFiles: boolean;
  unsavedWork?: Pick<UnsavedWorkList, 'hold'>;
}

/** The list of the 資源 tab. */
export function createAssetStore({
  setCount,
  withFiles,
  unsavedWork = pageUnsavedWork,
}: AssetStoreParts): AssetStore {
  const store = createStore<AssetState>()((set, get) => {
    const list = assetListSlice(set, get, { withFiles });
    const sinceRead = createRowsSinceRead();
    const countReads = createLatestGate();
    /** How many rows may have left the site's list since the read under way began. */
    let leftSinceRead = 0;

    const movedUp = (rows: number) => ({ rowsPassed: Math.max(0, get().rowsPassed - rows) });
    // A changed row may have left the site's list too, through the filter or into another group. Counting
    // one too many is harmless: the next page then repeats a row, which is skipped by its id.
    const takeRows = (assets: readonly Asset[]) => {
      leftSinceRead += 1;
      set({ assets, ...movedUp(1) });
    };
    const replace = (asset: Asset) => {
      sinceRead.change(asset);
      takeRows(get().assets.map((row) => (row.id === asset.id ? asset : row)));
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
        leftSinceRead = 0;
        list.beginRead(kind);
      },
      takePage(kind, { data, meta }) {
        get().takeCounts(meta);
        const rows = sinceRead.broughtUpToDate(data);
        const isFirst = kind === 'first';
        list.takePage(kind, { data: isFirst ? [...sinceRead.missingIn(rows), ...rows] : rows, meta });
        set(movedUp(leftSinceRead));
      },
      takeCounts: ({ counts, total }) => set({ counts, totalCount: total }),
      beginCountRead: countReads.begin,
      // A first page that was read meanwhile may hold the asset already.
      prepend(asset) {
        sinceRead.add(asset);
        set({ assets: [asset, ...get().assets.filter(({ id }) => id !== asset.id)] });
      },
      replace,
      drop(id) {
        sinceRead.remove(id);
        takeRows(get().assets.filter((asset) => asset.id !== id));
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
  unsavedWork.hold(unsentEdits(isUploading));
  store.subscribe(({ assets, listed }, before) => {
    // The tab always shows every kind. 選擇圖片 of the image editor narrows the list for as long as it is open.
    if (assets !== before.assets && !listed?.type) setCount(assets.length);
  });
  return store;
}
