/*
 * Offers the zoom of the canvas as a slider and as a number input, which both work on `canvasZoom`
 * and take their limits from `ZOOM_RANGE`. The slider sets a zoom directly, while typed text goes
 * through a draft as well.
 */
import { ZOOM_RANGE } from '@velmora/core/media-editor/image-editor/canvas-size';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { Slider } from '@velmora/ui/form/slider';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEditor } from '../editor-context';
import { ToolbarLabel } from '../parts/editor-toolbar';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';
import { useNumberDraft } from '../parts/use-number-draft';

export function ZoomSlider() {
  const { store } = useEditor();
  const zoom = useImageEditorStore(store, (state) => state.canvasZoom);
  // Only the number input uses the draft. The slider keeps to the stored zoom, because it cannot
  // show an empty or half-typed value.
  const { draft, setDraft, reset } = useNumberDraft(zoom);
  return (
    <Tooltip content="Zoom">
      <div className="flex shrink-0 items-center gap-2">
        <Slider
          label="Zoom"
          {...ZOOM_RANGE}
          value={zoom}
          onChange={(next) => store.getState().setZoom(next)}
          className="w-16"
        />
        <ToolbarNumberInput
          aria-label="Zoom"
          {...ZOOM_RANGE}
          value={draft}
          onChange={({ target }) => {
            setDraft(target.value);
            // Passes on text, which can be empty when the input is cleared, so it does not use
            // `setZoom` as the slider does.
            store.getState().typeZoom(target.value);
          }}
          onBlur={reset}
          className="w-10"
        />
        <ToolbarLabel>%</ToolbarLabel>
      </div>
    </Tooltip>
  );
}
