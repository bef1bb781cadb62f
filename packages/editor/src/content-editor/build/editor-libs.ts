import { createKeptLoad } from './kept-load';

/** The library parts that every editor is built from. They hold nothing of any one body. */
export type EditorLibs = Awaited<ReturnType<typeof importEditorLibs>>;

export const { load: loadEditorLibs, loaded: loadedEditorLibs } = createKeptLoad(importEditorLibs);

async function importEditorLibs() {
  const [
    { StarterKit },
    { Markdown },
    { Table, TableRow, TableHeader, TableCell },
    { TaskList, TaskItem },
    { Placeholder },
    { createEditorMarked },
    { CodeBlockPaint },
  ] = await Promise.all([
    import('@tiptap/starter-kit'),
    import('@tiptap/markdown'),
    import('@tiptap/extension-table'),
    import('@tiptap/extension-list'),
    import('@tiptap/extensions'),
    import('../../markdown-parser/create-editor-marked'),
    import('../../nodes/code/code-block-paint'),
  ]);
  return {
    StarterKit,
    Markdown,
    Table,
    TableRow,
    TableHeader,
    TableCell,
    TaskList,
    TaskItem,
    Placeholder,
    createEditorMarked,
    CodeBlockPaint,
  };
}
