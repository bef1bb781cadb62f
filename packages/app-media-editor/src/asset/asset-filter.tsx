import type { AssetCounts } from '@velmora/core/media-editor/asset/asset-endpoints';
import { assetFilterOptions } from '@velmora/core/media-editor/asset/asset-filter';
import { ASSET_FILTER_LABEL } from '@velmora/core/media-editor/asset/asset-words';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { unreadWords } from '@velmora/core/async/read';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useFavoritesRead } from '../favorite/use-favorites-read';

export interface AssetFilterProps {
  /** The filter of the current list. */
  value: string;
  /** Null until the assets have been read. */
  counts: AssetCounts | null;
  favorites: readonly Favorite[];
  autoFocus?: boolean;
  onChange(filter: string): void;
}

export function AssetFilter({ value, counts, favorites, autoFocus, onChange }: AssetFilterProps) {
  const read = useFavoritesRead();
  const options = assetFilterOptions(counts, favorites).map(({ count, ...option }) => ({
    ...option,
    hint: count === null ? undefined : String(count),
  }));
  return (
    <>
      <div className="w-48">
        <SelectGroup
          aria-label={ASSET_FILTER_LABEL}
          placeholder="全部"
          options={options}
          // Without this message, a list that could not be read would look as if there were no favourites.
          note={unreadWords(read)}
          value={value}
          autoFocus={autoFocus}
          onChange={(picked) => picked !== null && onChange(String(picked))}
        />
      </div>
      <ReadFailed read={read} size="xs" />
    </>
  );
}
