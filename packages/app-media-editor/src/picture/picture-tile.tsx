import { cn } from '@velmora/core/look/cn';
import { focusBeside } from '@velmora/ui/button/focus-beside';
import type { ComponentProps, MouseEvent } from 'react';
import { TileRemoveButton } from './tile-remove-button';

export interface PictureTileProps extends Omit<ComponentProps<'div'>, 'children'> {
  src: string;
  alt: string;
  removeLabel: string;
  removeTestId?: string;
  /** A short word in the lower left corner. */
  badge?: string;
  disabled?: boolean;
  isDragged: boolean;
  /** True while another tile is dragged over it. */
  isDropTarget: boolean;
  onRemove(): void;
}

/**
 * One picture of a list that can be sorted by dragging. Pass it what `dragListeners` of `useDragToReorder` returns for
 * its index.
 */
export function PictureTile({
  src,
  alt,
  removeLabel,
  removeTestId,
  badge,
  disabled = false,
  isDragged,
  isDropTarget,
  onRemove,
  className,
  ...rest
}: PictureTileProps) {
  const remove = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    const tile = currentTarget.parentElement!;
    focusBeside(tile, tile.parentElement!.querySelectorAll<HTMLElement>('[data-remove-picture]'));
    onRemove();
  };
  return (
    <div
      draggable
      {...rest}
      className={cn(
        'group/tile relative aspect-square cursor-grab overflow-hidden rounded-md border border-ink/10 bg-surface transition-[scale,opacity]',
        rest.draggable === false && 'cursor-default',
        isDragged && 'scale-90 opacity-50',
        isDropTarget && !isDragged && 'scale-105 border-primary',
        className,
      )}
    >
      <img src={src} alt={alt} draggable={false} className="size-full object-cover" />
      {badge && (
        <span className="absolute bottom-1 left-1 rounded-full bg-warning-wash px-2 text-xs/5 text-warning-ink">
          {badge}
        </span>
      )}
      <TileRemoveButton
        data-remove-picture
        data-test={removeTestId}
        label={removeLabel}
        disabled={disabled}
        onClick={remove}
      />
    </div>
  );
}
