/*
 * Holds the size, zoom and tool mode of the canvas and changes the size in three ways: by typed
 * text, by aspect ratio and by dragging a handle. The first two go through `withCanvasSize`, which
 * also measures the drawings again. A drag works out size and layer positions together at each
 * step, and `placedLike` merges them into the current layers.
 */
import { canvasResizeStart, canvasResizeStep } from '@velmora/core/media-editor/image-editor/canvas-resize';
import {
  NEW_CANVAS,
  sizeForAspectRatio,
  typedCanvasSize,
  typedZoom,
} from '@velmora/core/media-editor/image-editor/canvas-size';
import { drawnMiddleOf, measuredDrawing } from '@velmora/core/media-editor/image-editor/drawing';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { stepSnapDistance } from '@velmora/core/media-editor/image-editor/snapping';
import type { CanvasSlice, GetEditor, ImageEditorState, SetEditor } from './image-editor-state';
import { guidesShown, whileUntouched } from './layer-changes';

export function createCanvasSlice(set: SetEditor, get: GetEditor): CanvasSlice {
  return {
    canvasSize: NEW_CANVAS,
    canvasZoom: 100,
    toolMode: 'SELECT',
    aspectRatioMode: 'current',

    typeCanvasSize(side, text) {
      const state = get();
      // Text that gives no size leaves the state as it was.
      const size = typedCanvasSize(text, side, state.aspectRatioMode, state.canvasSize);
      if (size) set(withCanvasSize(state, size));
    },
    setZoom: (canvasZoom) => set({ canvasZoom }),
    typeZoom(text) {
      const canvasZoom = typedZoom(text);
      if (canvasZoom !== null) set({ canvasZoom });
    },
    setAspectRatioMode(aspectRatioMode) {
      const state = get();
      set({
        aspectRatioMode,
        ...withCanvasSize(state, sizeForAspectRatio(state.canvasSize, aspectRatioMode)),
      });
    },

    startCanvasResize(handle, textBox) {
      const { canvasSize, aspectRatioMode, layers } = get();
      // Taken once, when the drag begins. Each step is worked out from this start and not from the
      // step before, so `dx` and `dy` are distances from the beginning: after moves of 10 and then
      // 25, the second uses 25, not 35.
      const start = canvasResizeStart(canvasSize, aspectRatioMode, layers, textBox);
      const sizeNow = () => get().canvasSize;
      return {
        move: whileUntouched(sizeNow, (dx, dy, disableSnap) => {
          // Read anew at each move, because layers may have been added, removed or edited during
          // the drag. Going through the current list keeps those changes and does not bring back a
          // removed layer.
          const state = get();
          const distance = stepSnapDistance(state.canvasZoom, disableSnap);
          const step = canvasResizeStep(start, handle, dx, dy, distance);
          const stepped = new Map(step.layers.map((layer) => [layer.id, layer]));
          set({
            canvasSize: step.size,
            layers: state.layers.map((layer) => placedLike(layer, stepped.get(layer.id))),
            ...guidesShown(step),
          });
        }),
        end: () => get().clearSnapGuides(),
      };
    },
  };
}

/** Returns the state with another canvas size. The canvas then shows another part of each drawing. */
function withCanvasSize({ canvasSize, layers }: ImageEditorState, size: Size): Partial<ImageEditorState> {
  // With an unchanged size, the layers stay the same objects and no drawing is measured again.
  if (size.width === canvasSize.width && size.height === canvasSize.height) return {};
  return {
    canvasSize: size,
    layers: layers.map((layer) =>
      layer.type === 'DRAWING' ? measuredDrawing(layer, size, drawnMiddleOf(layer, canvasSize)) : layer,
    ),
  };
}

/**
 * Returns the current layer at the position that it has in `step`. A layer that was added since the drag began does not
 * change.
 */
function placedLike(layer: Layer, step: Layer | undefined): Layer {
  // A drawing is never skipped here, because its lines and bounds can change while its position
  // stays the same.
  if (!step || (step.x === layer.x && step.y === layer.y && step.type !== 'DRAWING')) return layer;
  const { x, y } = step;
  // Only the placement comes from the step, and for a drawing also its lines and bounds.
  // Everything else keeps its current value.
  return step.type === 'DRAWING' && layer.type === 'DRAWING'
    ? { ...layer, x, y, lines: step.lines, contentBounds: step.contentBounds }
    : { ...layer, x, y };
}
