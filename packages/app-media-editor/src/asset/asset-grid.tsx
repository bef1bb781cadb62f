import { SteadyRows } from '@velmora/app-shared/layout/steady-rows';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { groupsAsListed } from '@velmora/core/media-editor/media-groups';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import type { AssetSelectionStore } from '@velmora/hooks/media-editor/asset/asset-selection-store';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetSelection } from '@velmora/hooks/media-editor/asset/use-asset-selection';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { type FocusEvent, Fragment, memo, useLayoutEffect, useRef } from 'react';
import { MediaGroupHeading } from '../group/media-group-heading';
import { AssetCard, type AssetCardProps } from './asset-card';
import { UploadingAssetCard } from './uploading-asset-card';

export interface AssetGridProps {
  /** Null removes the asset from its favourite. */
  onSelectFavorite(assetId: string, favoriteId: string | null): void;
}

/** Shows running and failed uploads first, then the assets in the order of the site, which is sorted by groups. */
export function AssetGrid({ onSelectFavorite }: AssetGridProps) {
  const { assets, favorites, selection } = useMediaEditor().stores;
  const rows = useAssetList(assets, (state) => state.assets);
  const uploading = useAssetList(assets, (state) => state.uploading);
  const folders = useFavoriteList(favorites, (state) => state.favorites);
  const isManaging = useAssetSelection(selection, ({ manageMode }) => manageMode);
  // A card that was uploaded takes the place of its progress at once.
  const uploads = uploading.map(({ tempId }) => tempId).join();
  const followFocus = useFocusNextCard(rows);

  return (
    <TooltipBox>
      <div
        data-test="asset-grid"
        className="grid grid-cols-2 sm:grid-cols-3 md:grid-cols-4 lg:grid-cols-6"
        onFocus={followFocus}
      >
        {uploading.map(({ tempId, status, progress }) => (
          <UploadingAssetCard key={tempId} status={status} progress={progress} />
        ))}
        {groupsAsListed(rows).map(({ key, title, items }) => (
          <Fragment key={key}>
            {title && <MediaGroupHeading title={title} className="col-span-full mt-6 mb-2 first:mt-0" />}
            <SteadyRows className="contents" rows={items} listKey={uploads}>
              {(asset) => (
                <PickableAssetCard
                  key={asset.id}
                  asset={asset}
                  favorites={folders}
                  onSelectFavorite={onSelectFavorite}
                  manageMode={isManaging}
                  selection={selection}
                />
              )}
            </SteadyRows>
          </Fragment>
        ))}
      </div>
    </TooltipBox>
  );
}

export interface PickableAssetCardProps extends Omit<AssetCardProps, 'selected' | 'onSelect'> {
  selection: AssetSelectionStore;
}

/** The card itself reads whether it is selected, so that a press renders one card again and not hundreds. */
export const PickableAssetCard = memo(function PickableAssetCard({
  selection,
  ...card
}: PickableAssetCardProps) {
  const isPicked = useAssetSelection(selection, ({ selected }) => selected.has(card.asset.id));
  return <AssetCard {...card} selected={isPicked} onSelect={selection.getState().toggle} />;
});

/**
 * When a card is deleted, the focus moves to the same button of the card that is now in its place. Returns the focus
 * listener for the grid.
 */
function useFocusNextCard(rows: readonly Asset[]): (event: FocusEvent<HTMLElement>) => void {
  const last = useRef<{ grid: HTMLElement; id: string; at: number; name: string | null } | null>(null);

  useLayoutEffect(() => {
    const lastFocused = last.current;
    if (!lastFocused || focusIsHeld() || rows.some(({ id }) => id === lastFocused.id)) return;
    last.current = null;
    const next = rows[Math.min(lastFocused.at, rows.length - 1)];
    const card = next && lastFocused.grid.querySelector(`[data-row-id="${CSS.escape(next.id)}"]`);
    const buttons = [...(card?.querySelectorAll('button') ?? [])];
    (buttons.find(({ ariaLabel }) => ariaLabel === lastFocused.name) ?? buttons.at(-1))?.focus();
  }, [rows]);

  return ({ target, currentTarget }) => {
    const id = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
    if (id === undefined) return;
    const at = rows.findIndex((row) => row.id === id);
    last.current = { grid: currentTarget, id, at, name: target.ariaLabel };
  };
}
