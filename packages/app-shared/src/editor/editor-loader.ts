import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { createKeptLoad } from '@velmora/editor/content-editor/build/kept-load';
import { createContext } from 'react';

export type EditorParts = Awaited<ReturnType<typeof importEditorParts>>;

/** Loads the editor when it is first used. Nothing else that a host imports may load Tiptap. */
export const editorLoader = createKeptLoad(importEditorParts);

/** Lets a test replace the loader with one that is slow or fails. */
export const EditorLoaderContext = createContext(editorLoader);

async function importEditorParts() {
  const [libs, { EditorSurface }] = await Promise.all([loadEditorLibs(), import('./editor-surface')]);
  return { libs, EditorSurface };
}
