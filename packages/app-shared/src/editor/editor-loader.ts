import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { createKeptLoad } from '@velmora/editor/content-editor/build/kept-load';
import { createContext } from 'react';

export type EditorParts = Awaited<ReturnType<typeof importEditorParts>>;

/** Loads the editor on first use: nothing that a host imports pulls Tiptap in. */
export const editorLoader = createKeptLoad(importEditorParts);

/** Lets a test hand in a load that is slow or fails. */
export const EditorLoaderContext = createContext(editorLoader);

async function importEditorParts() {
  const [libs, { EditorSurface }] = await Promise.all([loadEditorLibs(), import('./editor-surface')]);
  return { libs, EditorSurface };
}
