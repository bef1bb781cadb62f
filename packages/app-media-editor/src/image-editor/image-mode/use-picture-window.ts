import { imageLayerOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useState } from 'react';
import { useEditor } from '../editor-context';
import { pickedPictureOf } from './picked-picture';

export interface PictureWindow {
  /** The current state of the window's picture. Null while the window is closed. */
  layer: ImageLayer | null;
  /** Opens the window for the selected picture. */
  open(): void;
  close(): void;
}

/** A window that covers the page, for editing one picture. It closes if the picture is deleted. */
export function usePictureWindow(): PictureWindow {
  const { store } = useEditor();
  const [layerId, openOn] = useState<string | null>(null);
  // An upload that ends meanwhile selects its own picture, but the window must keep the one that it was opened for.
  // After another version of the design has been loaded, nothing is selected.
  const layer = useImageEditorStore(store, ({ selectedLayerId, layers }) =>
    selectedLayerId === null ? null : imageLayerOf(layers.find(({ id }) => id === layerId)),
  );
  if (layerId !== null && !layer) openOn(null);
  return {
    layer,
    open: () => openOn(pickedPictureOf(store.getState())?.id ?? null),
    close: () => openOn(null),
  };
}
