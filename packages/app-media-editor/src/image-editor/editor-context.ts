import type { EditFileList } from '@velmora/hooks/media-editor/image-editor/edit-file-list';
import type { EditFilePersistence } from '@velmora/hooks/media-editor/image-editor/edit-file-persistence';
import type { EditorHistory } from '@velmora/hooks/media-editor/image-editor/editor-history';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { createContext, use } from 'react';

/** One open 圖像編輯器. If the last three members are null, as in some tests, nothing is saved, undone or listed. */
export interface Editor {
  store: ImageEditorStore;
  persistence: EditFilePersistence | null;
  history: EditorHistory | null;
  editFiles: EditFileList | null;
}

export const EditorContext = createContext<Editor | null>(null);

export function useEditor(): Editor {
  const editor = use(EditorContext);
  if (!editor) throw new Error('A part of the 圖像編輯器 is drawn outside it.');
  return editor;
}
