/*
 * Decides what the asset tab shows: a spinner while the list is out of date, an upload prompt when
 * there is nothing at all, or the filter header with either the list or a failed read. The list,
 * the selection and the favourites are stores reached through useAssetWork, and each component
 * subscribes to just the values it draws. A choice in the header goes to pickAssetFilter, the list
 * stops being current, and the tab draws itself again from the stores. The one piece of local
 * state is the flag that brings the focus back to the filter.
 */
import { cn } from '@velmora/core/look/cn';
import { assetFilterOptions } from '@velmora/core/media-editor/asset/asset-filter';
import {
  ASSETS_LOADING,
  assetTotalLabel,
  EMPTY_FAVORITE,
  EMPTY_FAVORITE_HINT,
  NO_ASSETS,
  NO_ASSETS_HINT,
} from '@velmora/core/media-editor/asset/asset-words';
import { loadedRead } from '@velmora/core/async/read';
import { placeAssetInFavorite } from '@velmora/hooks/media-editor/asset/asset-changes';
import { isListCurrent } from '@velmora/hooks/media-editor/asset/asset-list-slice';
import { loadAssets, pickAssetFilter } from '@velmora/hooks/media-editor/asset/asset-reads';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetSelection } from '@velmora/hooks/media-editor/asset/use-asset-selection';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { Spinner } from '@velmora/ui/status/spinner';
import { useCallback, useEffect, useState } from 'react';
import { EmptyNote } from '../group/empty-note';
import { AssetFilter } from './asset-filter';
import { AssetGrid } from './asset-grid';
import { AssetsFailed } from './assets-failed';
import { BatchToolbar } from './batch-toolbar';
import { LaterAssets } from './later-assets';
import { ModeToggle } from './mode-toggle';
import { UploadButton } from './upload-button';

/** The 資源 tab. */
export function AssetTab() {
  const { assets, selection } = useAssetWork();
  const isManaging = useAssetSelection(selection, ({ manageMode }) => manageMode);
  // Not current and not failed means that a read is still expected, so the spinner replaces the
  // header as well as the rows.
  const isCurrent = useAssetList(assets, isListCurrent);
  // Only a failure of the first read replaces the list. When a later batch fails, the rows stay
  // and LaterAssets shows the failure below them.
  const hasFailed = useAssetList(assets, ({ failedRead }) => failedRead === 'first');
  // All three checks are needed. With counts.all at 12 and no rows, only the chosen filter is
  // empty, so the header must stay to let the person choose another one. A running upload also
  // counts as content.
  const hasNothing = useAssetList(
    assets,
    ({ counts, assets: rows, uploading }) => counts.all === 0 && rows.length === 0 && uploading.length === 0,
  );
  // Kept here and not in Header, which is unmounted during the read and would lose it.
  const [picksFilter, setPicksFilter] = useState(false);

  return (
    // The padding leaves room for the toolbar of 管理, which would otherwise cover the last row.
    <div className={cn('mx-auto flex min-h-full max-w-7xl flex-col gap-4 p-4', isManaging && 'pb-28')}>
      <BatchToolbar />
      {!isCurrent && !hasFailed ? (
        <p role="status" className="m-auto flex items-center gap-2 text-muted">
          <Spinner size="5" tone="quiet" />
          {ASSETS_LOADING}
        </p>
      ) : hasNothing && isCurrent ? (
        <EmptyNote read={loadedRead([])} none={NO_ASSETS} hint={NO_ASSETS_HINT} hintClass="mb-4">
          <UploadButton />
        </EmptyNote>
      ) : (
        <>
          <Header focusesFilter={picksFilter} onPickFilter={() => setPicksFilter(true)} />
          {isCurrent ? <Listed /> : <AssetsFailed onRetry={loadAssets} />}
        </>
      )}
    </div>
  );
}

interface HeaderProps {
  /**
   * Returns the focus to the filter after a choice, because the whole header was unmounted while the new list was read.
   */
  focusesFilter: boolean;
  onPickFilter(): void;
}

function Header({ focusesFilter, onPickFilter }: HeaderProps) {
  const work = useAssetWork();
  // The numbers are passed on only once the state is listed. Until then the filter gets the falsy
  // value of listed instead of counts.
  const counts = useAssetList(work.assets, (state) => state.listed && state.counts);
  const filter = useAssetList(work.assets, (state) => state.filter);
  // Null hides the label while the list is out of date. A total of 0 is not null, so it is still
  // shown.
  const total = useAssetList(work.assets, (list) => (isListCurrent(list) ? list.totalCount : null));
  const favorites = useFavoriteList(work.favorites, (state) => state.favorites);
  // While the favourites are being read, a missing one proves nothing. Without this check, a valid
  // filter could be reset to 'all' before its favourite arrives.
  const areFavoritesKnown = useFavoriteList(
    work.favorites,
    ({ hasLoaded, isLoading }) => hasLoaded && !isLoading,
  );
  const isManaging = useAssetSelection(work.selection, ({ manageMode }) => manageMode);

  // Somebody else may have deleted the chosen favourite. The select would then show 全部 although not all assets are
  // listed.
  const isGone =
    areFavoritesKnown && assetFilterOptions(counts, favorites).every(({ value }) => value !== filter);
  // This changes a store, so it must run after the render and not during it. For example, with the
  // filter 'f7' and only the options 'all' and 'f2', every option differs from the filter and
  // 'all' is picked.
  useEffect(() => {
    if (isGone) pickAssetFilter(work, 'all');
  }, [isGone, work]);

  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <AssetFilter
        value={filter}
        counts={counts}
        favorites={favorites}
        autoFocus={focusesFilter}
        onChange={(picked) => {
          // Only a choice made by the person sets this flag. The automatic change to 'all' in the
          // effect above does not go through here.
          onPickFilter();
          pickAssetFilter(work, picked);
        }}
      />
      <ModeToggle />
      <div className="ml-auto flex items-center gap-4">
        <span className="text-muted">{total !== null && assetTotalLabel(total)}</span>
        {!isManaging && <UploadButton />}
      </div>
    </div>
  );
}

/**
 * Used only for a current list. An upload into an empty favourite is enough to show the grid
 * instead of the note, because the uploads are checked together with the rows.
 */
function Listed() {
  const work = useAssetWork();
  const isEmpty = useAssetList(
    work.assets,
    ({ assets, uploading }) => assets.length === 0 && uploading.length === 0,
  );
  // Keeps the same function as long as work is the same, so AssetGrid does not get a new prop at
  // each render.
  const selectFavorite = useCallback(
    (assetId: string, favoriteId: string | null) => void placeAssetInFavorite(work, assetId, favoriteId),
    [work],
  );
  return (
    <>
      {isEmpty ? (
        <EmptyNote read={loadedRead([])} none={EMPTY_FAVORITE} hint={EMPTY_FAVORITE_HINT} />
      ) : (
        <AssetGrid onSelectFavorite={selectFavorite} />
      )}
      <LaterAssets />
    </>
  );
}
