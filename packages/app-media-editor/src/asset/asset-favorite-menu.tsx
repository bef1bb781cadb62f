/*
 * Renders the select with which a card moves its asset to another favourite. The asset's favourite
 * id is turned into a pick for the select, and a changed pick is turned back into an id, or null,
 * for onPick.
 */
import { mapRead } from '@velmora/core/async/read';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { FAVORITE_FILTER_GROUP } from '@velmora/core/media-editor/asset/asset-words';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useFavoritesRead } from '../favorite/use-favorites-read';
import { favoriteOfPick, favoritePickOf, favoritePickOptions } from './favorite-pick';

export interface AssetFavoriteProps {
  asset: Pick<Asset, 'ai_image_favorite_id'>;
  favorites: readonly Favorite[];
  /** Null stands for 未分類. */
  onPick(favoriteId: string | null): void;
}

/** Picks the 蒐藏庫 of an asset, on its card. */
export function AssetFavoriteMenu({ asset, favorites, onPick }: AssetFavoriteProps) {
  // The callback ignores what was read: the options come from the favorites prop, and the read
  // only decides whether they can be offered.
  const options = mapRead(useFavoritesRead(), () => favoritePickOptions(favorites));
  // Clicks stop at this wrapper, so choosing a favourite does not also trigger a click handler of
  // the card around it. A null pick is ignored, because it means no choice and not 未分類.
  return (
    <div className="w-full" onClick={(event) => event.stopPropagation()}>
      <SelectGroup
        aria-label={FAVORITE_FILTER_GROUP}
        placeholder="未分類"
        value={favoritePickOf(asset.ai_image_favorite_id)}
        options={options}
        onChange={(pick) => pick !== null && onPick(favoriteOfPick(String(pick)))}
      />
    </div>
  );
}
