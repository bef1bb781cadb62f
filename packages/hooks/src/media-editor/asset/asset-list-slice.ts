import type { Asset, AssetKind } from '@velmora/core/media-editor/asset/asset';
import {
  ASSETS_PER_PAGE,
  type AssetPage,
  type AssetReads,
} from '@velmora/core/media-editor/asset/asset-requests';

export interface AssetQuery {
  /** "all", "uncategorized", "temporary" or a favourite's id. */
  filter: string;
  type: AssetKind | null;
}

export type AssetReadKind = 'first' | 'more';

export interface AssetListData extends AssetQuery {
  assets: readonly Asset[];
  isLoading: boolean;
  isLoadingMore: boolean;
  /** The read that failed last, until another one begins. */
  failedRead: AssetReadKind | null;
  /** The query that the rows belong to. Null until a first page has been read. */
  listed: AssetQuery | null;
  currentPage: number;
  lastPage: number;
  /**
   * How many rows of the site's list lie before the first one not read yet. Rows that leave the list move the
   * later ones up, so "the page after the current one" would skip as many rows as have left.
   */
  rowsPassed: number;
  readonly reads: AssetReads;
}

/** A paged list of assets, as both the 資源 tab and the picker keep one. It sends no request itself. */
export interface AssetList extends AssetListData {
  /** The key `type` without a value clears the kind. Returns the query that is now in force. */
  pickQuery(options?: Partial<AssetQuery>): AssetQuery;
  beginRead(kind: AssetReadKind): void;
  endRead(kind: AssetReadKind, outcome?: 'failed'): void;
  takePage(kind: AssetReadKind, page: AssetPage): void;
}

export function assetListSlice(
  set: (change: Partial<AssetListData>) => void,
  get: () => AssetListData,
  reads: AssetReads,
): AssetList {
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
      setReading(kind, true, null);
      // A later page that is still awaited belongs to the list as it was.
      if (kind === 'first') set({ isLoadingMore: false });
    },
    endRead: (kind, outcome) => setReading(kind, false, outcome === 'failed' ? kind : null),
    takePage(kind, { data, meta }) {
      const held = kind === 'first' ? [] : get().assets;
      const heldIds = new Set(held.map(({ id }) => id));
      const { filter, type } = get();
      set({
        listed: { filter, type },
        currentPage: meta.current_page,
        lastPage: meta.last_page,
        rowsPassed: meta.current_page * ASSETS_PER_PAGE,
        assets: [...held, ...data.filter(({ id }) => !heldIds.has(id))],
      });
    },
  };
}

/** Whether the rows held are those that the filter and the kind in force ask for. */
export function isListInForce({ listed, filter, type }: AssetListData): boolean {
  return listed !== null && listed.filter === filter && listed.type === type;
}

export function hasMoreAssets({ currentPage, lastPage }: AssetListData): boolean {
  return currentPage < lastPage;
}

export function nextAssetPage({ rowsPassed }: AssetListData): number {
  return Math.floor(rowsPassed / ASSETS_PER_PAGE) + 1;
}
