import type { AssetCounts } from './asset-endpoints';
import { FAVORITE_FILTER_GROUP } from './asset-words';
import type { Favorite } from '../favorite/favorite-requests';

export interface AssetFilterOption {
  /** The value for the `filter` of a request. */
  value: string;
  label: string;
  /** Null if it has not been read. */
  count: number | null;
  /** The heading of the group that contains it. */
  group?: string;
}

type ListedFavorite = Pick<Favorite, 'id' | 'name' | 'assets_count'>;

export function assetFilterOptions(
  counts: AssetCounts | null,
  favorites: readonly ListedFavorite[],
): AssetFilterOption[] {
  return [
    { value: 'all', label: '全部', count: counts?.all ?? null },
    { value: 'uncategorized', label: UNCATEGORIZED, count: counts?.uncategorized ?? null },
    { value: 'temporary', label: '暫存資源', count: counts?.temporary ?? null },
    ...favorites.map(({ id, name, assets_count }) => ({
      value: id,
      label: name,
      count: assets_count,
      group: FAVORITE_FILTER_GROUP,
    })),
  ];
}

/** The options of 分類 for the picked assets. Null removes them from their favourites. */
export function batchFavoriteChoices(
  favorites: readonly Pick<Favorite, 'id' | 'name'>[],
): { favoriteId: string | null; label: string }[] {
  return [
    { favoriteId: null, label: UNCATEGORIZED },
    ...favorites.map(({ id, name }) => ({ favoriteId: id, label: name })),
  ];
}

const UNCATEGORIZED = '未分類';
