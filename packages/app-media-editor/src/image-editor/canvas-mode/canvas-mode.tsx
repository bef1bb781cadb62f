/*
 * Draws the toolbar that is shown while `toolMode` in the store is `CANVAS`. Its controls receive
 * no values from here: they get the store from `useEditor`, read their own part of the state and
 * write changes back to it. They must therefore be drawn inside an `EditorContext` that has a
 * value, or `useEditor` throws.
 */
import { ASPECT_RATIO_OPTIONS } from '@velmora/core/media-editor/image-editor/canvas-size';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEditor } from '../editor-context';
import { EditorToolbar, ToolbarDivider } from '../parts/editor-toolbar';
import { CanvasSizeInputs } from './canvas-size-inputs';
import { ZoomSlider } from './zoom-slider';

/** The toolbar for the size, the aspect ratio and the zoom of the canvas. */
export function CanvasMode() {
  const { store } = useEditor();
  const isShown = useImageEditorStore(store, (state) => state.toolMode === 'CANVAS');
  return (
    <EditorToolbar show={isShown}>
      <CanvasSizeInputs />
      <CanvasShape />
      <ToolbarDivider />
      <ZoomSlider />
    </EditorToolbar>
  );
}

function CanvasShape() {
  const { store } = useEditor();
  const mode = useImageEditorStore(store, (state) => state.aspectRatioMode);
  const pick = (picked: unknown) => {
    // The select passes on an `unknown` value. Finding it among the options gives it the right
    // type, and a value that matches none of them changes nothing.
    const option = ASPECT_RATIO_OPTIONS.find(({ value }) => value === picked);
    if (option) store.getState().setAspectRatioMode(option.value);
  };
  return (
    <Tooltip content="裁切比例">
      <div className="w-28 shrink-0">
        <SelectGroup
          aria-label="裁切比例"
          value={mode}
          options={ASPECT_RATIO_OPTIONS}
          placeholder="目前比例"
          onChange={pick}
          className="h-8 text-xs"
        />
      </div>
    </Tooltip>
  );
}
