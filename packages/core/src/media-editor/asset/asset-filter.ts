import type { AssetCounts } from './asset-endpoints';
import { FAVORITE_FILTER_GROUP } from './asset-words';
import type { Favorite } from '../favorite/favorite-requests';
import type { PickerOption } from '../../form/picker-option';
import { mediaGroups } from '../media-groups';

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

/** The value of 未分類 in a select. No favourite has this id. */
const NO_FAVORITE = 'uncategorized';

export const favoritePickOf = (favoriteId: string | null): string => favoriteId ?? NO_FAVORITE;

export const favoriteOfPick = (pick: string): string | null => (pick === NO_FAVORITE ? null : pick);

/**
 * The favourites into which an asset can be put. They are grouped by their place, because everybody in a project sees
 * what is in its favourites.
 */
export function favoritePickOptions(favorites: readonly Favorite[]): PickerOption[] {
  const optionOf = ({ id, name }: Favorite) => ({ value: id, label: name });
  return [
    { value: NO_FAVORITE, label: UNCATEGORIZED },
    ...favorites.filter(({ access }) => !access?.group).map(optionOf),
    ...mediaGroups(favorites).flatMap(({ key, title, items }) =>
      items.map((favorite) => ({ ...optionOf(favorite), group: title, groupKey: key })),
    ),
  ];
}

const UNCATEGORIZED = '未分類';
