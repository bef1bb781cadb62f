import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type { PictureSources } from './picture-sources';

const onStage = new WeakMap<ImageEditorStore, PictureSources>();

/** Called by the canvas of an editor to provide its pictures. Returns the function that removes them. */
export function offerStagePictures(store: ImageEditorStore, pictures: PictureSources): () => void {
  onStage.set(store, pictures);
  return () => {
    if (onStage.get(store) === pictures) onStage.delete(store);
  };
}

/** Returns the pictures of the editor's canvas. Null while there is none. */
export function stagePicturesOf(store: ImageEditorStore): PictureSources | null {
  return onStage.get(store) ?? null;
}
