/*
 * Narrows the editor's selected layer to a picture, or to null if there is none. The plain
 * function suits event handlers that read the state at that moment, and the hook uses it as a
 * store selector for rendering.
 */
import { imageLayerOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { ImageEditorState } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { selectedLayerOf } from '@velmora/hooks/media-editor/image-editor/layer-changes';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';

export function pickedPictureOf(state: ImageEditorState): ImageLayer | null {
  return imageLayerOf(selectedLayerOf(state));
}

export function usePickedPicture(): ImageLayer | null {
  return useImageEditorStore(useEditor().store, pickedPictureOf);
}
