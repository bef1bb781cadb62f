import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import Konva from 'konva';
import { useMemo } from 'react';
import { stagePicturesOf } from '../stage-pictures';
import { pageTextSource } from '../text/use-stage-text-boxes';
import { createMergedPictureDrawer } from './merged-picture';

/** Exports the layers of this editor as a PNG data URL. Rejects if the picture would be incomplete. */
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
