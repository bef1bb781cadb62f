import { Icon } from '@velmora/ui/button/icon';
import type { ComponentProps } from 'react';

/**
 * The × button in the corner of a tile. The tile needs the classes `group/tile relative`. The button is visible while
 * the pointer is over the tile or the button has the focus.
 */
export function TileRemoveButton({ label, ...rest }: ComponentProps<'button'> & { label: string }) {
  return (
    <button
      type="button"
      {...rest}
      aria-label={label}
      className="absolute top-1 right-1 flex size-6 cursor-pointer items-center justify-center rounded-full border border-edge bg-surface-2 text-xs text-ink opacity-0 transition-opacity group-hover/tile:opacity-100 hover:bg-surface focus-visible:opacity-100 disabled:hidden"
    >
      <Icon name="x" />
    </button>
  );
}
