/*
 * Creates one image editor store per mount, connects it to undo history and persistence through
 * useEditFiles, and passes them all to the view. The shortcuts act on the same store and history
 * as the view.
 */
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-store';
import { useEditFiles } from '@velmora/hooks/media-editor/image-editor/use-edit-file-persistence';
import { useState } from 'react';
import { ImageEditorView } from './image-editor-view';
import { useEditorShortcuts } from './tool-panel/use-editor-shortcuts';

/** The 圖像編輯器 tab. The design is opened again each time the tab is shown. */
export function ImageEditor() {
  const { notify } = useMediaEditor().stores;
  // The function runs on the first render only, so later renders keep the same store.
  const [store] = useState(() => createImageEditorStore());
  const { persistence, history, editFiles } = useEditFiles(store, notify);

  useEditorShortcuts({
    // Reads the history state at the key press, not at render.
    undo: () => void history.getState().undo(),
    redo: () => void history.getState().redo(),
    remove: store.getState().removeSelectedByKey,
  });

  return <ImageEditorView store={store} persistence={persistence} history={history} editFiles={editFiles} />;
}
