/*
 * Draws the square tiles of the picture grid: a pulsing placeholder, and a button that shows an
 * asset and reports when it is picked. Both share one shape, so the grid keeps its layout when
 * pictures replace the placeholders.
 */
import { cn } from '@velmora/core/look/cn';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { useState } from 'react';

const TILE_CLASS = 'aspect-square w-full overflow-hidden rounded-md';

export const LoadingTile = () => (
  <div data-test="loading-tile" className={cn(TILE_CLASS, 'animate-pulse bg-surface-press')} />
);

export interface AssetTileProps {
  asset: Asset;
  disabled: boolean;
  /**
   * Runs for a key press, where the click has a `detail` of 0, and for the first click of a
   * series, where it is 1.
   */
  onPick(): void;
}

export function AssetTile({ asset, disabled, onPick }: AssetTileProps) {
  // The picture is transparent until it has loaded, then fades in over the tile's background.
  const [hasLoaded, setHasLoaded] = useState(false);
  // An empty thumbnail address also falls back to the full picture, which `??` would not do.
  const address = asset.thumb_url || asset.image_url;
  // Names the picture through its `alt`. Without an address there is no picture, so the button
  // takes the name itself.
  const label = asset.prompt || '資源';
  return (
    <button
      type="button"
      data-test="picture-tile"
      aria-label={address ? undefined : label}
      disabled={disabled}
      // A double-click must add the picture only once.
      onClick={({ detail }) => detail < 2 && onPick()}
      className={cn(
        TILE_CLASS,
        'relative cursor-pointer bg-surface [content-visibility:auto] focus-visible:outline-offset-1 disabled:cursor-not-allowed disabled:opacity-60',
      )}
    >
      {address && (
        <img
          src={address}
          alt={label}
          loading="lazy"
          decoding="async"
          draggable={false}
          onLoad={() => setHasLoaded(true)}
          className={cn('size-full object-cover transition-opacity duration-200', !hasLoaded && 'opacity-0')}
        />
      )}
      <span className="absolute inset-0 rounded-md border border-ink/10 transition-colors hover:bg-surface-hover" />
    </button>
  );
}
