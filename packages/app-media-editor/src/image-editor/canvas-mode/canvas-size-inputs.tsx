/*
 * Draws the inputs for the width and the height of the canvas, each tied to one member of
 * `canvasSize` in the store. What is typed goes both to a local draft, which the input shows, and
 * to the store.
 */
import { MAX_CANVAS_SIZE, MIN_CANVAS_SIZE } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';
import { ToolbarLabel } from '../parts/editor-toolbar';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';
import { useNumberDraft } from '../parts/use-number-draft';

export function CanvasSizeInputs() {
  return (
    <div className="flex shrink-0 items-center gap-2">
      <SizeInput label="寬度" dimension="width" />
      <ToolbarLabel>×</ToolbarLabel>
      <SizeInput label="高度" dimension="height" />
    </div>
  );
}

function SizeInput({ label, dimension }: { label: string; dimension: keyof Size }) {
  const { store } = useEditor();
  const side = useImageEditorStore(store, (state) => state.canvasSize[dimension]);
  // The draft lets the input show text that is not a finished size. Typing 1200 passes through 1,
  // 12 and 120, and an input tied directly to the stored side could overwrite these steps.
  const { draft, setDraft, reset } = useNumberDraft(side);
  return (
    <>
      <ToolbarLabel>{label}</ToolbarLabel>
      <ToolbarNumberInput
        aria-label={label}
        min={MIN_CANVAS_SIZE}
        max={MAX_CANVAS_SIZE}
        value={draft}
        onChange={({ target }) => {
          setDraft(target.value);
          // `min` and `max` do not keep a person from typing a number outside them, so the store
          // receives the raw text and has to deal with it.
          store.getState().typeCanvasSize(dimension, target.value);
        }}
        onBlur={reset}
        className="w-14"
      />
    </>
  );
}
