import { SteadyRows } from '@velmora/app-shared/layout/steady-rows';
import { groupsAsListed } from '@velmora/core/media-editor/media-groups';
import type { AssetSelectionStore } from '@velmora/hooks/media-editor/asset/asset-selection-store';
import { useAssetList } from '@velmora/hooks/media-editor/asset/use-asset-list';
import { useAssetSelection } from '@velmora/hooks/media-editor/asset/use-asset-selection';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { Fragment, memo } from 'react';
import { MediaGroupHeading } from '../group/media-group-heading';
import { AssetCard, type AssetCardProps } from './asset-card';
import { UploadingAssetCard } from './uploading-asset-card';
import { useFocusNextCard } from './use-focus-next-card';

export interface AssetGridProps {
  /** Null removes the asset from its favourite. */
  onSelectFavorite(assetId: string, favoriteId: string | null): void;
}

/** Shows running uploads first, then the assets in the order of the site, which is sorted by groups. */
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
            <SteadyRows className="contents" rows={items} question={uploads}>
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
