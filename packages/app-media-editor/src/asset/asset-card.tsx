/*
 * Draws an asset as a square card made of stacked layers: a face, a border, badges and, on top,
 * the controls. The controls depend on the mode. In manage mode one checkbox covers the card and
 * reports presses to the parent, which owns the selection; otherwise a layer with the favourite
 * menu and the actions appears on hover or focus. On narrow screens, a press on a picture or a
 * clip opens its preview instead.
 */
import { AssetFileCard } from '@velmora/app-shared/asset-picker/asset-file-card';
import { cn } from '@velmora/core/look/cn';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { FILE_BADGE, TEMPORARY_BADGE, VIDEO_BADGE } from '@velmora/core/media-editor/asset/asset-words';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';
import { memo, useState } from 'react';
import { ImagePreviewDialog } from '../preview/image-preview-dialog';
import { VideoPreviewDialog } from '../preview/video-preview-dialog';
import { AssetActions } from './asset-actions';
import { AssetFavoriteMenu, AssetFavoriteRow } from './asset-favorite-pick';

export interface AssetCardProps {
  asset: Asset;
  /**
   * The card is memoized, so this list and the callbacks should keep their identity between
   * renders. Otherwise every card in the grid is rendered again.
   */
  favorites: readonly Favorite[];
  /** Null removes the asset from its favourite. */
  onSelectFavorite(assetId: string, favoriteId: string | null): void;
  /** If true, a press selects the card, and its own buttons are hidden. */
  manageMode?: boolean;
  /**
   * Has an effect only in manage mode. The parent must change it after `onSelect`, because the
   * card does not remember a press.
   */
  selected?: boolean;
  onSelect?(assetId: string): void;
}

/** One card in the grid of the 資源 tab. */
export const AssetCard = memo(function AssetCard({
  asset,
  favorites,
  onSelectFavorite,
  manageMode = false,
  selected = false,
  onSelect,
}: AssetCardProps) {
  // Later layers lie above earlier ones. The border and the badges let the pointer through, so the
  // badges can lie above the checkbox without blocking a press on it.
  return (
    <div
      data-test="asset-card"
      data-row-id={asset.id}
      className={cn(
        // A card outside the window needs no style, layout or paint, because the grid may contain hundreds.
        'group/asset relative aspect-square cursor-pointer overflow-hidden bg-surface transition-transform [content-visibility:auto]',
        manageMode && selected && 'scale-96',
      )}
    >
      <Face asset={asset} manageMode={manageMode} selected={selected} />
      <div className="pointer-events-none absolute inset-0 border border-ink/10" />
      {manageMode && <PickLayer asset={asset} selected={selected} onSelect={onSelect} />}
      <Marks asset={asset} manageMode={manageMode} />
      {!manageMode && (
        <ActionLayers asset={asset} favorites={favorites} onSelectFavorite={onSelectFavorite} />
      )}
    </div>
  );
});

/**
 * Shows the best picture there is: a file gets its own card, other assets their still or image,
 * and an asset without either gets an icon with its name.
 */
function Face({ asset, manageMode, selected }: Pick<AssetCardProps, 'asset' | 'manageMode' | 'selected'>) {
  if (asset.type === 'file') {
    return (
      // On a small card, the checkbox of 管理 would otherwise cover the icon.
      <div className={cn('size-full bg-surface-4', manageMode && 'pt-4')}>
        <AssetFileCard asset={asset} />
      </div>
    );
  }
  const label = nameOf(asset);
  // The site has no still picture of an uploaded clip, and returns the address of the clip instead.
  const still = asset.thumb_url === asset.video_url ? null : asset.thumb_url;
  // For an uploaded clip whose `thumb_url` equals its `video_url`, `still` is null and `image_url`
  // is tried next. If that is null too, the icon is shown. Using the clip's address would give a
  // broken image.
  const address = still || asset.image_url;
  if (!address) {
    return (
      <span className="flex size-full flex-col items-center justify-center gap-1 p-2 text-center text-xs">
        <Icon name={asset.type === 'video' ? 'play' : 'image'} className="text-xl text-muted" />
        <span className="line-clamp-2 wrap-anywhere">{label}</span>
      </span>
    );
  }
  return (
    <img
      src={address}
      alt={label}
      loading="lazy"
      decoding="async"
      draggable={false}
      className={cn(
        'size-full object-cover transition',
        !manageMode && 'duration-700 group-hover/asset:scale-110 group-hover/asset:brightness-105',
        manageMode && !selected && 'group-hover/asset:scale-105 group-hover/asset:brightness-95',
        manageMode && selected && 'brightness-75 saturate-50',
      )}
    />
  );
}

/**
 * The badges take no pointer events, so a press on one reaches the layer below it.
 */
const MARK_CLASS = 'pointer-events-none absolute top-1 rounded-full px-2 text-xs/5';

/**
 * The kind stands at the left and the temporary mark at the right, so a temporary clip can show
 * both. An image has no badge for its kind.
 */
function Marks({ asset: { type, is_permanent }, manageMode }: Pick<AssetCardProps, 'asset' | 'manageMode'>) {
  // Leaves room for the checkbox of 管理.
  const kindClass = cn(MARK_CLASS, manageMode ? 'left-8' : 'left-1');
  return (
    <>
      {type === 'video' && (
        <span className={cn(kindClass, 'bg-petal-purple-wash text-ink')}>{VIDEO_BADGE}</span>
      )}
      {type === 'file' && <span className={cn(kindClass, 'bg-line text-ink')}>{FILE_BADGE}</span>}
      {!is_permanent && (
        <span className={cn(MARK_CLASS, 'right-1 bg-warning-wash text-warning-ink')}>{TEMPORARY_BADGE}</span>
      )}
    </>
  );
}

/**
 * The whole card is one checkbox, so a press anywhere on it counts. The small box inside is only
 * decoration, and the state is announced through `aria-checked`.
 */
function PickLayer({ asset, selected, onSelect }: Pick<AssetCardProps, 'asset' | 'selected' | 'onSelect'>) {
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={selected}
      aria-label={nameOf(asset)}
      onClick={() => onSelect?.(asset.id)}
      className={cn(
        'absolute inset-0 cursor-pointer -outline-offset-2 transition-colors',
        selected ? 'bg-primary/30 inset-ring-4 inset-ring-primary' : 'hover:bg-primary/20',
      )}
    >
      <span
        className={cn(
          'absolute top-1.5 left-1.5 flex size-5 items-center justify-center rounded-sm border text-sm transition',
          selected
            ? 'scale-110 border-primary bg-primary text-white'
            : 'border-edge bg-surface-2 group-hover/asset:border-primary',
        )}
      >
        {selected && <Icon name="check" />}
      </span>
    </button>
  );
}

/**
 * While hidden, the layer takes no presses, so an invisible button cannot be hit. The last
 * condition keeps it visible while something inside it is open, even if the pointer has left the
 * card.
 */
const SHOWN_CLASS = cn(
  'pointer-events-none opacity-0 transition-opacity',
  // This is `group-[:hover]`, because `group-hover` does nothing on a touch screen, where a tap must show the buttons.
  'group-[:hover]/asset:hover-tool-shown has-focus-visible:hover-tool-shown has-data-[state=open]:hover-tool-shown',
);

/**
 * Below the `md` breakpoint, the layer is hidden for pictures and clips, and a button over the
 * whole card opens the preview. A file has no preview, so it keeps the layer at every width.
 */
function ActionLayers({
  asset,
  favorites,
  onSelectFavorite,
}: Pick<AssetCardProps, 'asset' | 'favorites' | 'onSelectFavorite'>) {
  // One value for both dialogs, so they can never be open together.
  const [preview, setPreview] = useState<'image' | 'video' | null>(null);
  // The select is rendered only when it may be needed, because the grid may contain hundreds of cards.
  const [hasMenu, setHasMenu] = useState(false);
  const isFile = asset.type === 'file';
  // Adds the asset's id, so the menu and the row in the preview only have to report the favourite,
  // or null for none.
  const pickFavorite = (favoriteId: string | null) => onSelectFavorite(asset.id, favoriteId);
  const close = () => setPreview(null);

  return (
    <div
      className="absolute inset-0"
      onPointerEnter={() => setHasMenu(true)}
      onFocus={() => setHasMenu(true)}
    >
      {!isFile && (
        <button
          type="button"
          aria-label={nameOf(asset)}
          onClick={() => setPreview(asset.type === 'video' ? 'video' : 'image')}
          className="absolute inset-0 cursor-pointer -outline-offset-2 md:hidden"
        />
      )}
      <div
        data-test="asset-action-layer"
        className={cn(
          'absolute inset-0 flex flex-col items-center justify-center gap-2 bg-surface-3/60 p-2',
          SHOWN_CLASS,
          !isFile && 'max-md:hidden',
        )}
      >
        {hasMenu && <AssetFavoriteMenu asset={asset} favorites={favorites} onPick={pickFavorite} />}
        <AssetActions asset={asset} />
      </div>
      {preview === 'image' && (
        <ImagePreviewDialog
          imageUrl={asset.image_url ?? ''}
          prompt={asset.prompt}
          onClose={close}
          actions={
            <>
              <AssetFavoriteRow asset={asset} favorites={favorites} onPick={pickFavorite} />
              <div className="space-y-2">
                <h3 className="text-xs text-muted">操作</h3>
                <AssetActions asset={asset} showLabel hidePreview />
              </div>
            </>
          }
        />
      )}
      {preview === 'video' && (
        <VideoPreviewDialog videoUrl={asset.video_url ?? ''} prompt={asset.prompt} onClose={close} />
      )}
    </div>
  );
}

/**
 * The prompt wins over the name: an asset without a prompt but named "plan.pdf" is called
 * "plan.pdf". The result also serves as the label for screen readers, so it needs the fallback
 * when both are missing.
 */
const nameOf = ({ prompt, name }: Asset) => toVisibleText(prompt || name || 'Asset');
