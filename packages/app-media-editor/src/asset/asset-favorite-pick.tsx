/*
 * Two controls choose the favourite of an asset: a select for the card and a list of radio buttons
 * for the preview. Both share the same props and the same conversion between favourite ids and
 * picks, and both depend on the state of the favourites read. They report a choice through onPick
 * and keep no state of their own, so the shown value changes only when the asset does.
 */
import { mapRead } from '@velmora/core/async/read';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import {
  favoriteOfPick,
  favoritePickOf,
  favoritePickOptions,
} from '@velmora/core/media-editor/asset/asset-filter';
import { FAVORITE_FILTER_GROUP } from '@velmora/core/media-editor/asset/asset-words';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useFavoritesRead } from '../favorite/use-favorites-read';

export interface AssetFavoriteProps {
  asset: Pick<Asset, 'ai_image_favorite_id'>;
  favorites: readonly Favorite[];
  /** Null stands for 未分類. */
  onPick(favoriteId: string | null): void;
}

/** Picks the 蒐藏庫 of an asset, on its card. */
export function AssetFavoriteMenu({ asset, favorites, onPick }: AssetFavoriteProps) {
  // Only the state of the read matters here, since the options are built from the favorites prop.
  const options = mapRead(useFavoritesRead(), () => favoritePickOptions(favorites));
  // The wrapper keeps clicks in the select from reaching the card. A null pick is dropped, because
  // 未分類 has a pick of its own.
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

/** Picks the 蒐藏庫 of an asset, in its preview. */
export function AssetFavoriteRow({ asset, favorites, onPick }: AssetFavoriteProps) {
  const read = useFavoritesRead();
  // The choices appear only once the favourites are loaded; until then ReadLine stands in their
  // place. The radio list is given no groups, so the group is written into the label: 現場照片 of 中庭改造
  // becomes 現場照片（中庭改造）.
  return (
    <div className="space-y-2">
      <h3 className="text-xs text-muted">{FAVORITE_FILTER_GROUP}</h3>
      <ReadLine read={read} none={null} />
      {read.state === 'loaded' && (
        <RadioGroup
          aria-label={FAVORITE_FILTER_GROUP}
          value={favoritePickOf(asset.ai_image_favorite_id)}
          options={favoritePickOptions(favorites).map(({ value, label, group }) => ({
            value: String(value),
            label: group ? `${label}（${group}）` : label,
          }))}
          onValueChange={(pick) => onPick(favoriteOfPick(pick))}
        />
      )}
    </div>
  );
}
