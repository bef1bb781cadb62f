import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Asset, AssetKind } from '@velmora/core/media-editor/asset/asset';
import {
  ASSETS_PER_PAGE,
  type AssetPage,
  type AssetReads,
} from '@velmora/core/media-editor/asset/asset-requests';

export interface AssetQuery {
  /** "all", "uncategorized", "temporary" or the id of a favourite. */
  filter: string;
  type: AssetKind | null;
}

export type AssetReadKind = 'first' | 'more';

export interface AssetListData extends AssetQuery {
  assets: readonly Asset[];
  isLoading: boolean;
  isLoadingMore: boolean;
  /** The kind of read that failed last. Null once another one begins. */
  failedRead: AssetReadKind | null;
  /** The filter and kind of the rows in the list. Null until the first page has been read. */
  listed: AssetQuery | null;
  currentPage: number;
  lastPage: number;
  /**
   * The position in the site's list from which the next page is read. When rows are deleted, the later ones move up, so
   * counting pages would skip some.
   */
  rowsPassed: number;
  readonly reads: AssetReads;
}

/** A list of assets that is read page by page, for the 資源 tab and for the picker. It sends no requests itself. */
export interface AssetList extends AssetListData {
  /** If `options` has the key `type` without a value, assets of every kind are listed. Returns the new query. */
  pickQuery(options?: Partial<AssetQuery>): AssetQuery;
  /** The returned function tells whether this read is still the newest one. */
  beginRead(kind: AssetReadKind): () => boolean;
  endRead(kind: AssetReadKind, outcome?: 'failed'): void;
  /** Adds the rows of a page that was read. Those of the first page replace the list. */
  addRows(kind: AssetReadKind, page: AssetPage): void;
}

export function assetListSlice(
  set: (change: Partial<AssetListData>) => void,
  get: () => AssetListData,
  reads: AssetReads,
): AssetList {
  const listReads = createLatestGate();
  const setReading = (kind: AssetReadKind, on: boolean, failedRead: AssetReadKind | null) =>
    set({ ...(kind === 'first' ? { isLoading: on } : { isLoadingMore: on }), failedRead });

  return {
    assets: [],
    isLoading: false,
    isLoadingMore: false,
    failedRead: null,
    listed: null,
    currentPage: 1,
    lastPage: 1,
    rowsPassed: 0,
    filter: 'all',
    type: null,
    reads,

    pickQuery(options = {}) {
      const query = {
        filter: options.filter ?? get().filter,
        type: 'type' in options ? (options.type ?? null) : get().type,
      };
      set(query);
      return query;
    },
    beginRead(kind) {
      const isNewest = listReads.begin();
      setReading(kind, true, null);
      if (kind !== 'first') return isNewest;
      // The response of a later page that is still being read belongs to the old list, so it is no longer awaited.
      set({ isLoadingMore: false });
      const { assets } = get();
      if (assets.length <= ASSETS_PER_PAGE) return isNewest;
      // The response will only contain the first page. If the later rows disappeared then, the list would move under the
      // pointer.
      set({
        assets: assets.slice(0, ASSETS_PER_PAGE),
        currentPage: 1,
        rowsPassed: Math.min(get().rowsPassed, ASSETS_PER_PAGE),
      });
      return isNewest;
    },
    endRead: (kind, outcome) => setReading(kind, false, outcome === 'failed' ? kind : null),
    addRows(kind, { data, meta }) {
      const shownRows = kind === 'first' ? [] : get().assets;
      const shownIds = new Set(shownRows.map(({ id }) => id));
      const { filter, type } = get();
      set({
        listed: { filter, type },
        currentPage: meta.current_page,
        lastPage: meta.last_page,
        rowsPassed: meta.current_page * ASSETS_PER_PAGE,
        assets: [...shownRows, ...data.filter(({ id }) => !shownIds.has(id))],
      });
    },
  };
}

/** Whether the rows in the list match the current filter and kind. */
export function isListCurrent({ listed, filter, type }: AssetListData): boolean {
  return listed !== null && listed.filter === filter && listed.type === type;
}

export function hasMoreAssets({ currentPage, lastPage }: AssetListData): boolean {
  return currentPage < lastPage;
}

export function nextAssetPage({ rowsPassed }: AssetListData): number {
  return Math.floor(rowsPassed / ASSETS_PER_PAGE) + 1;
}
