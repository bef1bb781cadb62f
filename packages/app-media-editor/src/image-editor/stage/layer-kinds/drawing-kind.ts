/*
 * Shows a drawing as one shape for its lines and a rectangle that takes the presses, since the
 * shape doesn't listen. `make` registers both under a new group, and `redraw` finds them by that
 * group. Both only store the layer; the shape turns its lines into a picture when the canvas is
 * drawn.
 */
import type { DrawingLayer } from '@velmora/core/media-editor/image-editor/layer';
import type Konva from 'konva';
import type { LayerKind } from '../layer-kind';
import type { CanvasSizeNow } from '../scene-environment';
import type { StageLibrary } from '../stage-library';
import { createDrawingSheet } from './drawing-sheet';
import { createDrawnNodes } from './drawn-nodes';

interface Drawn {
  layer: DrawingLayer;
  pressArea: Konva.Rect;
}

export function drawingKind(konva: StageLibrary, canvasSize: CanvasSizeNow): LayerKind<DrawingLayer> {
  const nodes = createDrawnNodes<Drawn>();

  function draw(drawn: Drawn, layer: DrawingLayer): void {
    drawn.layer = layer;
    // Without bounds the spread adds nothing, so the rectangle keeps its old place and is only
    // hidden.
    drawn.pressArea.setAttrs({ ...layer.contentBounds, visible: layer.contentBounds !== undefined });
  }

  return {
    cursor: 'move',
    make(layer) {
      const sheet = createDrawingSheet();
      const pressArea = new konva.Rect({ fill: 'transparent' });
      const drawn: Drawn = { layer, pressArea };
      const lines = new konva.Shape({
        listening: false,
        // The lines are only drawn when the canvas is, so that all points of one frame are drawn together, and a hidden
        // drawing costs nothing.
        sceneFunc(context) {
          const picture = sheet.pictureOf(drawn.layer.lines, canvasSize());
          if (!picture) return;
          const { canvas, source, x, y, width, height } = picture;
          context.drawImage(canvas, source.x, source.y, source.width, source.height, x, y, width, height);
        },
      });
      draw(drawn, layer);
      return nodes.add(new konva.Group().add(lines, pressArea), drawn);
    },
    redraw(node, layer) {
      const drawn = nodes.get(node);
      if (drawn) draw(drawn, layer);
    },
    settled: () => Promise.resolve(),
    // The picture is cut off at the canvas, so a new size can uncover or hide lines in layers
    // whose data stayed the same.
    watch: (onStale) => canvasSize.subscribe(() => nodes.layers().forEach(({ id }) => onStale(id))),
  };
}
