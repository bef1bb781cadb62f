/*
 * Draws the toolbar of the pen while `toolMode` in the store is `DRAWING`. The flag `isEraser`
 * links its controls: the button toggles it, the colour choice is hidden while it is set, and the
 * slider changes its label, range and value with it. The controls share nothing through props,
 * because each reads the store itself.
 */
import { cn } from '@velmora/core/look/cn';
import {
  BRUSH_PRESET_COLOURS,
  brushPreviewSize,
  brushSizeRange,
} from '@velmora/core/media-editor/image-editor/pen-settings';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { Slider } from '@velmora/ui/form/slider';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { EditorToolbar, ToolbarDivider } from '../parts/editor-toolbar';
import { ToolbarIconButton } from '../parts/toolbar-button';

/** The toolbar with the settings of the pen. A line keeps the settings that it was started with. */
export function DrawingMode() {
  const { store } = useEditor();
  const isShown = useImageEditorStore(store, (state) => state.toolMode === 'DRAWING');
  const isEraser = useImageEditorStore(store, (state) => state.isEraser);
  return (
    <EditorToolbar show={isShown}>
      <EraserButton />
      <ToolbarDivider />
      {!isEraser && <BrushColourPick />}
      <BrushSizeSlider />
    </EditorToolbar>
  );
}

function EraserButton() {
  const { store } = useEditor();
  const isEraser = useImageEditorStore(store, (state) => state.isEraser);
  return (
    <ToolbarIconButton
      label="橡皮擦"
      active={isEraser}
      aria-pressed={isEraser}
      onClick={() => store.getState().toggleEraser()}
    >
      <EditorIcon name="eraser" size={18} />
    </ToolbarIconButton>
  );
}

function BrushColourPick() {
  const { store } = useEditor();
  const colour = useImageEditorStore(store, (state) => state.brushColour);
  return (
    <ColourPick
      label="筆刷顏色"
      value={colour}
      presets={BRUSH_PRESET_COLOURS}
      onChange={(picked) => store.getState().setBrushColour(picked)}
    />
  );
}

/**
 * One slider serves both tools. `setPenSize` is given only the number, so which of the two sizes
 * changes is left to the store. The label, range and value shown here must follow the same flag,
 * or the slider would show one tool while changing the other.
 */
function BrushSizeSlider() {
  const { store } = useEditor();
  const isEraser = useImageEditorStore(store, (state) => state.isEraser);
  // The brush and the eraser have separate sizes. With a brush of 8 and an eraser of 40, the
  // slider shows 40 while the eraser is on and 8 while it is off.
  const size = useImageEditorStore(store, (state) => (state.isEraser ? state.eraserSize : state.brushSize));
  const colour = useImageEditorStore(store, (state) => state.brushColour);
  // The dot takes this diameter and not the size itself. It sits in a box of fixed size, so moving
  // the slider does not shift the toolbar. For the eraser it has no fill, only a dashed outline,
  // because no colour applies.
  const diameter = brushPreviewSize(size);
  return (
    <div className="flex h-8 shrink-0 items-center gap-2">
      <Slider
        label={isEraser ? '橡皮擦大小' : '筆刷大小'}
        {...brushSizeRange(isEraser)}
        value={size}
        onChange={(next) => store.getState().setPenSize(next)}
        // The slider also fills the place of the hidden colour button, because a narrower toolbar would move the eraser
        // button away from the pointer.
        className={isEraser ? 'w-30' : 'w-20'}
      />
      <span className="inline-flex size-6 items-center justify-center">
        <span
          data-test="pen-dot"
          className={cn('rounded-full', isEraser ? 'border border-dashed border-muted' : 'ring ring-ink/15')}
          style={{ width: diameter, height: diameter, backgroundColor: isEraser ? undefined : colour }}
        />
      </span>
    </div>
  );
}
