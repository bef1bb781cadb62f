import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';

/** The cursor over the stage that `scene` stands on. Null gives back the stage's own. */
export function createStageCursor(scene: Konva.Group, store: ImageEditorStore) {
  return {
    /** The cursor of what the pointer is over. With the pen in hand, it is the pen's, and stays as it is. */
    setCursor(cursor: string | null) {
      const stage = scene.getStage();
      if (stage && store.getState().toolMode !== 'DRAWING') stage.container().style.cursor = cursor ?? '';
    },
    /** While set, it shows over the whole stage, whatever the pointer is over. */
    holdCursor(cursor: string | null) {
      const stage = scene.getStage();
      if (stage) stage.content.style.cursor = cursor ?? '';
    },
  };
}
