import { CanvasMode } from './canvas-mode/canvas-mode';
import { DrawingMode } from './drawing-mode/drawing-mode';
import { type Editor, EditorContext } from './editor-context';
import { TransformTooltips } from './parts/transform-tooltips';

/**
 * The layout. Each part decides for itself whether it shows, and lies over those before it. The box is a stacking
 * context of its own, so that whatever floats in it stays under dialogs and the title bar.
 */
export function ImageEditorView(editor: Editor) {
  return (
    <EditorContext value={editor}>
      {/* Around the box: LayerGeometryProvider, and in it TextEditorProvider. */}
      <div className="relative isolate flex h-full flex-col overflow-hidden select-none">
        <div className="flex min-h-0 flex-1">
          {/* The toolbars float over the canvas: ImageMode, TextMode. */}
          <DrawingMode />
          <CanvasMode />
          {/* StageCanvas fills the row. */}
        </div>
        {/* The 「圖層」 panel and its button, the tool panel. */}
        <TransformTooltips />
        {/* The question about a kept draft, the busy cover. */}
      </div>
    </EditorContext>
  );
}
