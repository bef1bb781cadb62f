/*
 * Holds the text part of the image editor's state: the defaults for colour and font, the layer
 * open for editing, and the scaling of a text by a corner. Content and alignment are written to
 * the layer named by `textToolbarLayerId`, so a text must be opened first. A scaling begins with
 * `startTextScale`, which returns `move` and `end`. Each `move` starts again from the layer as it
 * was at the press, and `end` must follow to clear the tooltip and the guides.
 */
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { LayerChanges, TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import { layerBoxOf } from '@velmora/core/media-editor/image-editor/layer-box';
import { layersWithChanges } from '@velmora/core/media-editor/image-editor/layer-list';
import { layerFrameOf, turnedResizeStep } from '@velmora/core/media-editor/image-editor/layer-resize';
import { stepSnapDistance } from '@velmora/core/media-editor/image-editor/snapping';
import {
  DEFAULT_FONT_FAMILY,
  DEFAULT_TEXT_COLOR,
  newTextLayer,
  textLayerOf,
} from '@velmora/core/media-editor/image-editor/text-layer';
import { scaledFontSize, scaleFontSizes } from '@velmora/core/media-editor/image-editor/text-runs';
import {
  MEASURING_SCALE,
  scaledTextPlace,
  textScaleOf,
  unscaledPartOf,
} from '@velmora/core/media-editor/image-editor/text-scale';
import type { GetEditor, ImageEditorState, SetEditor, TextLayerSlice } from './image-editor-state';
import { guidesShown, NO_GUIDES_SHOWN, whileUntouched } from './layer-changes';

/** The changes for editing a text layer. None if the layer is locked or hidden. */
export function textEditingChanges({ layers }: ImageEditorState, id: string): Partial<ImageEditorState> {
  const layer = textLayerOf(layers.find((each) => each.id === id));
  // An empty object instead of null lets callers spread the result or pass it to `set` without
  // changing anything.
  if (!layer || layer.isLocked || !layer.isVisible) return {};
  return { editingTextLayerId: id, textToolbarLayerId: id, toolMode: 'TEXT_EDIT' };
}

const NO_TEXT_SCALE = { isScalingText: false, textScalePercent: null, textScaleTooltipPos: null };

export function createTextLayerSlice(set: SetEditor, get: GetEditor): TextLayerSlice {
  const changeOpenText = (changes: LayerChanges) => {
    const { textToolbarLayerId, layers } = get();
    if (textToolbarLayerId !== null) set({ layers: layersWithChanges(layers, textToolbarLayerId, changes) });
  };

  return {
    textToolbarLayerId: null,
    textColour: DEFAULT_TEXT_COLOR,
    textFontFamily: DEFAULT_FONT_FAMILY,
    ...NO_TEXT_SCALE,

    setTextColour: (textColour) => set({ textColour }),
    setTextFontFamily: (textFontFamily) => set({ textFontFamily }),
    openText: (id) => set(textEditingChanges(get(), id)),
    addTextLayer() {
      const { canvasSize, addLayer } = get();
      const layer = newTextLayer(canvasSize);
      addLayer(layer);
      // The layer must already be in the list, because `openText` looks it up there by its id and
      // would otherwise change nothing.
      get().openText(layer.id);
    },
    // The order of the spreads matters. The editing changes come last, so 'TEXT_EDIT' replaces the
    // mode set by `changeMode`. For a locked or hidden text they are empty, and the layer is only
    // selected.
    editTextFromPanel: (id) =>
      set({ ...get().changeMode('SELECT'), selectedLayerId: id, ...textEditingChanges(get(), id) }),
    writeTextContent: (content) => changeOpenText({ content }),
    setTextAlign: (textAlign) => changeOpenText({ textAlign }),

    startTextScale(id, corner, client, wordsBox) {
      const { canvasSize, textToolbarLayerId, changeMode } = get();
      // Looks the layer up anew at each call, while `layer` below stays as it was at the press.
      const layerNow = () => get().layers.find((each) => each.id === id);
      const layer = textLayerOf(layerNow());
      const box = layer && layerBoxOf(layer, canvasSize, () => wordsBox(layer));
      if (!layer || layer.isLocked || !box) return null;

      // Measures the words as they would be at a factor, without storing anything. It uses
      // `wordsAt`, as `move` does, so the measured box belongs to the same font sizes that are
      // stored.
      const sizeAt = (factor: number): Size | null => wordsBox({ ...layer, ...wordsAt(layer, factor) });
      const start = { corner, box, fixed: unscaledPartOf(box, sizeAt(MEASURING_SCALE)) };
      const frame = layerFrameOf(box, layer.rotation);
      set({
        // Ends the editing, because the text editor would restore the old sizes at the next keystroke.
        ...(textToolbarLayerId === id && changeMode('TEXT_SELECT')),
        isScalingText: true,
        textScalePercent: 100,
        textScaleTooltipPos: client,
      });
      return {
        move: whileUntouched(layerNow, (at, clientAt, disableSnap) => {
          const state = get();
          const distance = stepSnapDistance(state.canvasZoom, disableSnap, frame.rotation);
          // The layer must not snap to itself, nor to layers that the person cannot see.
          const others = state.layers.filter((other) => other.id !== id && other.isVisible);
          const snap = distance === null ? null : { canvasSize: state.canvasSize, distance, others };
          const step = turnedResizeStep(frame, at, (pointer) => {
            const scaled = textScaleOf(start, pointer, snap, sizeAt);
            return scaled && { ...scaled, box: { ...scaledTextPlace(start, scaled.size), ...scaled.size } };
          });
          if (!step) return;
          const { x, y } = step.box;
          // The factor counts from the press and is applied to the original `layer`. Two steps at
          // 1.25 therefore both give 125 percent, not 156.
          set({
            layers: layersWithChanges(state.layers, id, { ...wordsAt(layer, step.factor), x, y }),
            ...guidesShown(step),
            textScalePercent: Math.round(step.factor * 100),
            textScaleTooltipPos: clientAt,
          });
        }),
        end: () => set({ ...NO_TEXT_SCALE, ...NO_GUIDES_SHOWN }),
      };
    },
  };
}

/**
 * The sizes within the content and the default size get the same factor, so that words with and
 * without their own size keep their proportion.
 */
function wordsAt({ content, defaultFontSize }: TextLayer, factor: number) {
  return {
    content: scaleFontSizes(content, factor, defaultFontSize),
    defaultFontSize: scaledFontSize(defaultFontSize, factor),
  };
}
