/*
 * Lists the favourites as radio buttons under a heading, marks the one that holds the asset and
 * reports another choice as a favourite id, or null for 未分類.
 */
import { FAVORITE_FILTER_GROUP } from '@velmora/core/media-editor/asset/asset-words';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useFavoritesRead } from '../favorite/use-favorites-read';
import type { AssetFavoriteProps } from './asset-favorite-menu';
import { favoriteOfPick, favoritePickOf, favoritePickOptions } from './favorite-pick';

/** Picks the 蒐藏庫 of an asset, in its preview. */
export function AssetFavoriteRow({ asset, favorites, onPick }: AssetFavoriteProps) {
  const read = useFavoritesRead();
  // The radio buttons wait for the loaded state, because with an incomplete list the favourite of
  // the asset could be missing and nothing would be marked.
  return (
    <div className="space-y-2">
      <h3 className="text-xs text-muted">{FAVORITE_FILTER_GROUP}</h3>
      <ReadLine read={read} none={null} />
      {read.state === 'loaded' && (
        <RadioGroup
          aria-label={FAVORITE_FILTER_GROUP}
          value={favoritePickOf(asset.ai_image_favorite_id)}
          options={favoritePickOptions(favorites)}
          onValueChange={(pick) => onPick(favoriteOfPick(pick))}
        />
      )}
    </div>
  );
}
