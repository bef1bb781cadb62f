import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type { PictureSources } from './picture-sources';

const onStage = new WeakMap<ImageEditorStore, PictureSources>();

/** For the canvas area of an editor. Returns what takes the pictures back. */
export function offerStagePictures(store: ImageEditorStore, pictures: PictureSources): () => void {
  onStage.set(store, pictures);
  return () => {
    if (onStage.get(store) === pictures) onStage.delete(store);
  };
}

/** The pictures that the editor's stage shows. Null while it has no stage. */
export function stagePicturesOf(store: ImageEditorStore): PictureSources | null {
  return onStage.get(store) ?? null;
}
