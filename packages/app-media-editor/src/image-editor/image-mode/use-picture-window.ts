import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { useState } from 'react';
import { useEditor } from '../editor-context';
import { pickedPictureOf, usePickedPicture } from './picked-picture';

export interface PictureWindow {
  /** The current state of the window's picture. Null while the window is closed. */
  layer: ImageLayer | null;
  /** Opens the window for the selected picture. */
  open(): void;
  close(): void;
}

/** A window that covers the page, for editing one picture. It closes if the picture is no longer selected. */
export function usePictureWindow(): PictureWindow {
  const { store } = useEditor();
  const [layerId, openOn] = useState<string | null>(null);
  const picked = usePickedPicture();
  const layer = picked?.id === layerId ? picked : null;
  if (layerId !== null && !layer) openOn(null);
  return {
    layer,
    open: () => openOn(pickedPictureOf(store.getState())?.id ?? null),
    close: () => openOn(null),
  };
}
