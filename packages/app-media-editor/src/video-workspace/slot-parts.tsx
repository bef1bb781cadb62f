/*
 * Provides the pieces of a slot for a frame or a clip: its title, the box that opens the choice
 * while it is empty, and the tile that shows what was picked. `SlotPicture` is a `SlotTile` with
 * an image in it. The parts do not know the slot's state; the parent picks the part to draw and
 * puts `SLOT_BOX` on the element around it.
 */
import { cn } from '@velmora/core/look/cn';
import { FRAME_NOT_PICKED, FRAME_PICKED } from '@velmora/core/media-editor/video-workspace/video-card-words';
import type { MouseEvent, ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { PicturePickBox } from '../picture/picture-pick-box';
import { TileRemoveButton } from '../picture/tile-remove-button';

/** For the element around a slot. When a tile is removed, the first button in this element gets the focus. */
export const SLOT_BOX = { 'data-slot': true };

export function SlotTitle({ title, picked }: { title: ReactNode; picked: boolean }) {
  return (
    <div className="flex items-center justify-between text-xs">
      <span>{title}</span>
      <span className={picked ? 'text-success-ink' : 'text-muted'}>
        {picked ? FRAME_PICKED : FRAME_NOT_PICKED}
      </span>
    </div>
  );
}

export interface SlotOpenerProps {
  words: string;
  note?: string;
  disabled: boolean;
  onClick(): void;
}

export const SlotOpener = ({ words, ...rest }: SlotOpenerProps) => (
  <PicturePickBox {...rest}>{words}</PicturePickBox>
);

export interface SlotTileProps {
  name: string;
  removeLabel: string;
  disabled: boolean;
  onRemove(): void;
  className?: string;
  /** The picture or the clip. */
  children: ReactNode;
}

export function SlotTile({ name, removeLabel, disabled, onRemove, className, children }: SlotTileProps) {
  // The surrounding element is looked up before the removal, because afterwards the clicked button
  // is no longer in the page and `closest` could not reach it.
  const remove = ({ currentTarget }: MouseEvent) => {
    const slot = currentTarget.closest('[data-slot]');
    // The element that replaces the tile must be rendered before it can get the focus.
    flushSync(onRemove);
    // Without a `data-slot` element around the tile, the removal still works and only the focus is
    // not moved.
    slot?.querySelector('button')?.focus();
  };
  return (
    <div
      className={cn(
        'group/tile relative aspect-video overflow-hidden rounded-md border border-ink/10 bg-surface',
        className,
      )}
    >
      {children}
      <span className="absolute bottom-1 left-1 rounded-full border border-line bg-surface-2 px-2 text-xs/5 text-ink">
        {name}
      </span>
      <TileRemoveButton label={removeLabel} disabled={disabled} onClick={remove} />
    </div>
  );
}

/**
 * `removeLabel` is left out because it is made from `alt`, which keeps the button's name in step
 * with the picture's.
 */
export interface SlotPictureProps extends Omit<SlotTileProps, 'children' | 'removeLabel' | 'className'> {
  src: string | undefined;
  alt: string;
}

export const SlotPicture = ({ src, alt, ...tile }: SlotPictureProps) => (
  <SlotTile {...tile} removeLabel={`移除${alt}`}>
    <img src={src} alt={alt} draggable={false} className="size-full object-cover" />
  </SlotTile>
);
