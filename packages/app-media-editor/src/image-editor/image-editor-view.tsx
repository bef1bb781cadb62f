import { type Editor, EditorContext } from './editor-context';

/** The layout: each part that stands later lies over the earlier ones. */
export function ImageEditorView(editor: Editor) {
  return (
    <EditorContext value={editor}>
      <div className="relative flex h-full flex-col overflow-hidden select-none">
        <div className="flex min-h-0 flex-1" />
      </div>
    </EditorContext>
  );
}
