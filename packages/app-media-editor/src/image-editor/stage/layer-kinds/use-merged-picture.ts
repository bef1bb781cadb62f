import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import Konva from 'konva';
import { useMemo } from 'react';
import { stagePicturesOf } from '../stage-pictures';
import { pageTextSource } from '../text/use-stage-text-boxes';
import { createMergedPictureDrawer } from './merged-picture';

/** Draws the layers of this editor as one PNG data URL. Rejects when the picture would not be whole. */
export function useMergedPicture(store: ImageEditorStore) {
  return useMemo(
    () =>
      createMergedPictureDrawer({
        konva: Konva,
        stagePictures: () => stagePicturesOf(store),
        text: pageTextSource(),
      }),
    [store],
  );
}
