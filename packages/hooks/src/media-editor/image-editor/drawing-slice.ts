import {
  DEFAULT_BRUSH_COLOUR,
  drawnMiddleOf,
  extendedStroke,
  measuredDrawing,
  newDrawingLayer,
  startedStroke,
} from '@velmora/core/media-editor/image-editor/drawing';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLayer } from '@velmora/core/media-editor/image-editor/layer';
import { layerPointOf } from '@velmora/core/media-editor/image-editor/layer-box';
import { layersWithChanges } from '@velmora/core/media-editor/image-editor/layer-list';
import type { DrawingSlice, GetEditor, SetEditor } from './image-editor-state';
import { pickedDrawing } from './layer-changes';

export function createDrawingSlice(set: SetEditor, get: GetEditor): DrawingSlice {
  /** The drawing under the pen. */
  const drawnIn = () => (get().toolMode === 'DRAWING' ? pickedDrawing(get()) : undefined);
  const pointIn = (drawing: DrawingLayer, { x, y }: Point) => layerPointOf(x, y, drawing, get().canvasSize);
  const withDrawing = (drawing: DrawingLayer, changes: Partial<DrawingLayer>) => ({
    layers: layersWithChanges(get().layers, drawing.id, changes),
  });

  return {
    brushColour: DEFAULT_BRUSH_COLOUR,
    brushSize: 50,
    eraserSize: 10,
    isEraser: false,
    isDrawing: false,

    setBrushColour: (brushColour) => set({ brushColour }),
    toggleEraser: () => set({ isEraser: !get().isEraser }),
    setPenSize: (size) => set(get().isEraser ? { eraserSize: size } : { brushSize: size }),

    addDrawingLayer: () => get().addLayer(newDrawingLayer(get().generateId())),
    enterDrawingMode() {
      const state = get();
      if (pickedDrawing(state)?.lines.length === 0) set(state.changeMode('DRAWING'));
      else state.addDrawingLayer();
    },

    startStroke(point) {
      const drawing = drawnIn();
      if (!drawing) return false;
      const lines = startedStroke(drawing, pointIn(drawing, point), get());
      set({ ...withDrawing(drawing, { lines }), isDrawing: true });
      return true;
    },
    extendStroke(point) {
      const drawing = get().isDrawing ? drawnIn() : undefined;
      if (drawing) set(withDrawing(drawing, { lines: extendedStroke(drawing, pointIn(drawing, point)) }));
    },
    endStroke() {
      if (!get().isDrawing) return;
      const { canvasSize } = get();
      const drawing = pickedDrawing(get());
      const middle = drawing && drawnMiddleOf(drawing, canvasSize);
      set({
        ...(drawing && middle && withDrawing(drawing, measuredDrawing(drawing, canvasSize, middle))),
        isDrawing: false,
      });
    },
  };
}
