import { imageLayerOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useState } from 'react';
import { useEditor } from '../editor-context';
import { pickedPictureOf } from './picked-picture';

export interface PictureWindow {
  /** The picture that the window works on, as it is now. Null while the window is shut. */
  layer: ImageLayer | null;
  /** Opens the window on the picked picture. */
  open(): void;
  close(): void;
}

/** A full-page window for work on one picture. It shuts when its picture goes. */
export function usePictureWindow(): PictureWindow {
  const { store } = useEditor();
  const [layerId, openOn] = useState<string | null>(null);
  // An upload that ends meanwhile picks its own picture, and the window stays with the one that it was opened on. When
  // a version of the design takes the canvas over, nothing is picked any more.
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
