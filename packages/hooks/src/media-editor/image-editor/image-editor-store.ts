/*
 * Merges six slices into one vanilla Zustand store, so they all read and write the same state
 * through the shared `set` and `get`. The two actions added here build on that merged state.
 */
import { createStore } from 'zustand/vanilla';
import { createCanvasSlice } from './canvas-slice';
import { createDrawingSlice } from './drawing-slice';
import { createEditFileSlice } from './edit-file-slice';
import type { ImageEditorState, ImageEditorStore } from './image-editor-state';
import { modeChange, selectedLayerOf } from './layer-changes';
import { createLayersSlice } from './layers-slice';
import { createTextLayerSlice } from './text-layer-slice';
import { createTransformSlice } from './transform-slice';

/** Creates the store each time the 圖像編輯器 is opened. */
export function createImageEditorStore(): ImageEditorStore {
  return createStore<ImageEditorState>()((set, get) => ({
    ...createCanvasSlice(set, get),
    ...createLayersSlice(set, get),
    ...createTransformSlice(set, get),
    ...createTextLayerSlice(set, get),
    ...createDrawingSlice(set, get),
    ...createEditFileSlice(set, get),

    // Only returns the change and sets nothing. Callers spread it into their own `set`, so that
    // the mode and their other fields change in one update.
    changeMode: (next) => modeChange(get().toolMode, next),
    removeSelectedByKey() {
      const state = get();
      const picked = selectedLayerOf(state);
      // `removeLayer` does not check the lock itself, so a locked layer is kept here. The result
      // tells the caller whether a layer was removed.
      if (state.editingTextLayerId !== null || !picked || picked.isLocked) return false;
      state.removeLayer(picked.id);
      return true;
    },
  }));
}
