import { useStore } from 'zustand';
import type { ImageEditorState, ImageEditorStore } from './image-editor-state';

/** Selects a value from the store. The component is drawn again when it changes. */
export function useImageEditorStore<Value>(
  store: ImageEditorStore,
  selector: (state: ImageEditorState) => Value,
): Value {
  return useStore(store, selector);
}
