/*
 * Draws an asset as a square toggle button, with the pick number and the temporary badge laid over
 * its picture. It doesn't know the selection: the parent passes `pickNumber`, and a press only
 * hands the asset back through `onPress`.
 */
import { ASSET_PICKER_TEMPORARY_BADGE } from '@velmora/core/asset-picker/asset-picker-words';
import { cn } from '@velmora/core/look/cn';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { Icon } from '@velmora/ui/button/icon';
import { memo } from 'react';
import { AssetFileCard } from './asset-file-card';

export interface AssetCardProps {
  asset: Asset;
  /** Its position among the picked assets, from 1. */
  pickNumber: number | null;
  disabled: boolean;
  /**
   * Receives the asset, so that one function can serve the whole grid. `memo` compares props by
   * identity, so a new function on each render would draw every card again.
   */
  onPress(asset: Asset): void;
}

/** One square of the picker's grid. */
export const AssetCard = memo(function AssetCard({ asset, pickNumber, disabled, onPress }: AssetCardProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      aria-pressed={pickNumber !== null}
      onClick={() => onPress(asset)}
      className={cn(
        'group relative aspect-square min-w-0 cursor-pointer overflow-hidden rounded-md border border-edge bg-surface-4 transition-colors',
        'not-disabled:hover:border-primary disabled:cursor-not-allowed disabled:opacity-50',
        'aria-pressed:border-primary aria-pressed:ring-2 aria-pressed:ring-primary',
      )}
    >
      <span className="absolute inset-0 flex items-center justify-center">
        <Face asset={asset} />
      </span>
      <span className="pointer-events-none absolute inset-0 transition-colors group-enabled:group-hover:bg-surface-hover" />
      {pickNumber !== null && (
        <span className="absolute top-1 left-1 flex size-5 items-center justify-center rounded-full bg-primary text-xs font-semibold text-white ring-1 ring-white">
          {pickNumber}
        </span>
      )}
      {!asset.is_permanent && (
        <span className="absolute top-1 right-1 rounded-full bg-warning-wash px-2 text-xs/5 text-warning-ink">
          {ASSET_PICKER_TEMPORARY_BADGE}
        </span>
      )}
    </button>
  );
});

/**
 * Chooses what fills the square: a file card for files, otherwise a picture, otherwise an icon.
 * The `group-enabled` zoom on the picture depends on the `group` class of the button around it.
 */
function Face({ asset }: { asset: Asset }) {
  if (asset.type === 'file') return <AssetFileCard asset={asset} />;
  // The thumbnail is preferred over the full image. `||` also passes over an empty address, which
  // `??` would keep.
  const picture = asset.thumb_url || asset.image_url;
  const label = asset.prompt || '資源';
  if (!picture) return <Icon name="image" role="img" aria-label={label} className="text-2xl text-muted" />;
  return (
    <img
      src={picture}
      alt={label}
      loading="lazy"
      decoding="async"
      draggable={false}
      className="size-full object-cover transition-transform group-enabled:group-hover:scale-105"
    />
  );
}
