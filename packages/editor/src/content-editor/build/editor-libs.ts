import { createKeptLoad } from './kept-load';

/** The parts of the libraries that every editor needs. They contain nothing of a particular body. */
export type EditorLibs = Awaited<ReturnType<typeof importEditorLibs>>;

export const { load: loadEditorLibs } = createKeptLoad(importEditorLibs);

async function importEditorLibs() {
  const [
    { StarterKit },
    { Table, TableRow, TableHeader, TableCell },
    { TaskList, TaskItem },
    { Placeholder },
    { CodeBlockPaint },
  ] = await Promise.all([
    import('@tiptap/starter-kit'),
    import('@tiptap/extension-table'),
    import('@tiptap/extension-list'),
    import('@tiptap/extensions'),
    import('../../nodes/code/code-block-paint'),
  ]);
  return {
    StarterKit,
    Table,
    TableRow,
    TableHeader,
    TableCell,
    TaskList,
    TaskItem,
    Placeholder,
    CodeBlockPaint,
  };
}
