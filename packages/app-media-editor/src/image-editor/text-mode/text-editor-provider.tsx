import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createContext, type ReactNode, use, useEffect, useState, useSyncExternalStore } from 'react';
import { useEditor } from '../editor-context';
import { createBuiltOutside } from '../stage/built-outside';
import { createTextEditor, type TextEditor } from './text-editor';

const TextEditorContext = createContext<TextEditor | null>(null);

/** The text editor of this opening of the 圖像編輯器. Null until it is built. */
export const useTextEditor = () => use(TextEditorContext);

export function TextEditorProvider({ children }: { children: ReactNode }) {
  const { store } = useEditor();
  const { notify } = useMediaEditor().stores;
  const [built] = useState(() => createBuiltOutside<TextEditor>());
  useEffect(() => {
    const textEditor = createTextEditor(
      store,
      () => void notify('文字太長，無法再加入更多內容。', 'warning'),
    );
    built.write(textEditor);
    return () => {
      built.write(null);
      textEditor.destroy();
    };
  }, [store, notify, built]);
  return (
    <TextEditorContext value={useSyncExternalStore(built.subscribe, built.read)}>
      {children}
    </TextEditorContext>
  );
}
