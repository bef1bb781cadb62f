import { useStore } from 'zustand';
import type { ImageEditorState, ImageEditorStore } from './image-editor-state';

/** One value of the store. The component is drawn again when that value changes. */
export function useImageEditorStore<Value>(
  store: ImageEditorStore,
  selector: (state: ImageEditorState) => Value,
): Value {
  return useStore(store, selector);
}
