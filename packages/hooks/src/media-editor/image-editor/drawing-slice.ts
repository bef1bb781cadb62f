/*
 * Holds the pen settings and turns pointer movements into lines of the selected drawing layer. A
 * stroke runs from `startStroke` through `extendStroke` to `endStroke`. Between these calls,
 * `strokeLines` remembers the array last written, and the layer is found again by that array. The
 * layer is measured only when the stroke ends.
 */
import {
  DEFAULT_BRUSH_COLOUR,
  drawnMiddleOf,
  extendedStroke,
  measuredDrawing,
  newDrawingLayer,
  startedStroke,
} from '@velmora/core/media-editor/image-editor/drawing';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLayer, DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import { layerPointOf } from '@velmora/core/media-editor/image-editor/layer-box';
import { layersWithChanges } from '@velmora/core/media-editor/image-editor/layer-list';
import type { DrawingSlice, GetEditor, SetEditor } from './image-editor-state';
import { pickedDrawing } from './layer-changes';

export function createDrawingSlice(set: SetEditor, get: GetEditor): DrawingSlice {
  /** In the 「圖層」 panel, a drawing can be selected even if it is locked or hidden. Then nothing can be drawn in it. */
  const drawingForPen = () => {
    const drawing = pickedDrawing(get());
    return drawing?.isVisible && !drawing.isLocked ? drawing : undefined;
  };
  /**
   * The lines after the last point of the current stroke. If something else replaces them, such as an undo, the stroke
   * ends.
   */
  let strokeLines: readonly DrawingLine[] | null = null;
  // Compares the array itself, not its contents. The exact array in `strokeLines` must therefore
  // be the one put into the layer, since a copy would end the stroke at the next point.
  const drawingOfStroke = () =>
    get().layers.find(
      (layer): layer is DrawingLayer => layer.type === 'DRAWING' && layer.lines === strokeLines,
    );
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
    // Brush and eraser keep separate sizes: setting 30 while erasing leaves the brush at 50.
    setPenSize: (size) => set(get().isEraser ? { eraserSize: size } : { brushSize: size }),

    addDrawingLayer: () => get().addLayer(newDrawingLayer()),
    enterDrawingMode() {
      const state = get();
      // An empty drawing that can be drawn in is used again, so entering the mode repeatedly does
      // not pile up empty layers.
      if (drawingForPen()?.lines.length === 0) set(state.changeMode('DRAWING'));
      else state.addDrawingLayer();
    },

    startStroke(point) {
      const drawing = get().toolMode === 'DRAWING' ? drawingForPen() : undefined;
      // False tells the caller that no stroke has begun. Neither the layers nor `isDrawing` have
      // changed then.
      if (!drawing) return false;
      strokeLines = startedStroke(drawing, pointIn(drawing, point), get());
      set({ ...withDrawing(drawing, { lines: strokeLines }), isDrawing: true });
      return true;
    },
    extendStroke(...points) {
      const { isDrawing, toolMode } = get();
      const drawing = isDrawing && toolMode === 'DRAWING' ? drawingOfStroke() : undefined;
      // After an undo, `isDrawing` is still true but no layer has the array any more, so further
      // points are ignored until `endStroke`.
      if (!drawing) return;
      strokeLines = extendedStroke(
        drawing,
        points.map((point) => pointIn(drawing, point)),
      );
      set(withDrawing(drawing, { lines: strokeLines }));
    },
    endStroke() {
      if (!get().isDrawing) return;
      const { canvasSize } = get();
      const drawing = drawingOfStroke();
      // Cleared only after the lookup above, which needs it to find the layer.
      strokeLines = null;
      const middle = drawing && drawnMiddleOf(drawing, canvasSize);
      // If the drawing is gone or has no middle, the spread adds nothing, but `isDrawing` is still
      // reset.
      set({
        ...(drawing && middle && withDrawing(drawing, measuredDrawing(drawing, canvasSize, middle))),
        isDrawing: false,
      });
    },
  };
}
