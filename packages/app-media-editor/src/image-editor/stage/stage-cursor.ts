import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';

/** Returns the functions that set the cursor above the stage of `scene`. Null restores the default cursor. */
export function createStageCursor(scene: Konva.Group, store: ImageEditorStore) {
  return {
    /**
     * Sets the cursor for what is under the pointer. In the drawing mode it is ignored, because the pen has its own.
     */
    setCursor(cursor: string | null) {
      const stage = scene.getStage();
      if (stage && store.getState().toolMode !== 'DRAWING') stage.container().style.cursor = cursor ?? '';
    },
    /** Sets the cursor for the whole stage, whatever is under the pointer. Null ends this. */
    holdCursor(cursor: string | null) {
      const stage = scene.getStage();
      if (stage) stage.content.style.cursor = cursor ?? '';
    },
  };
}
