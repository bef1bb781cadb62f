/*
 * Creates a text editor for the current store and shares it with the components below through a
 * context.
 */
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createContext, type ReactNode, use, useCallback } from 'react';
import { useEditor } from '../editor-context';
import { useBuiltByEffect } from '../stage/built-by-effect';
import { createTextEditor, type TextEditor } from './text-editor';

const TextEditorContext = createContext<TextEditor | null>(null);

/** The text editor of this 圖像編輯器. Null until it is created. */
export const useTextEditor = () => use(TextEditorContext);

export function TextEditorProvider({ children }: { children: ReactNode }) {
  const { store } = useEditor();
  const { notify } = useMediaEditor().stores;
  // The text editor stays bound to the store it was created with, so another store needs a new
  // `build`.
  const build = useCallback(() => {
    // Runs when a change would make the text too long, and that change is dropped.
    const sayTooLong = () => void notify('文字太長，無法再加入更多內容。', 'warning');
    const textEditor = createTextEditor(store, sayTooLong);
    return { thing: textEditor, release: textEditor.destroy };
  }, [store, notify]);
  return <TextEditorContext value={useBuiltByEffect(build)}>{children}</TextEditorContext>;
}
