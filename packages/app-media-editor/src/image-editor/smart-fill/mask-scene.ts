import { cropShownSize } from '@velmora/core/media-editor/image-editor/crop-box';
import type { Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import {
  currentToolSize,
  type FillMaskStore,
} from '@velmora/hooks/media-editor/image-editor/fill-mask-store';
import type Konva from 'konva';
import type { EditorStage } from '../stage/editor-stage';
import { drawSmoothly } from '../stage/layer-kinds/draw-smoothly';
import type { StageLibrary } from '../stage/stage-library';
import type { CutPicture } from './fill-pictures';
import { createMaskPaint } from './mask-paint';

export interface MaskSceneParts {
  konva: StageLibrary;
  editorStage: EditorStage;
  picture: CutPicture;
  mask: FillMaskStore;
}

const MARGIN = 16;
const WINDOW_HEIGHT_SHARE = 0.7;
/** In pixels of the window. */
const RING_LINE = 2;

/**
 * The picture of the window 智慧填補 with the mask above it, both in the resolution of the picture, and the circle around
 * the pointer.
 */
export function createMaskScene({ konva, editorStage, picture: { image, part }, mask }: MaskSceneParts) {
  const { stage, layers, marks } = editorStage;
  const colours = maskCursorColoursOf(stage.container());
  const size: Size = { width: part.width, height: part.height };
  let origin: Point = { x: 0, y: 0 };
  let scale = 0;
  let pointer: Point | null = null;

  // The element around the canvas handles the pointer.
  stage.listening(false);
  const shown = new konva.Group({ clip: { x: 0, y: 0, ...size } });
  shown.add(new konva.Image({ image, ...part.pictureBox, sceneFunc: drawSmoothly }));
  const maskPaint = createMaskPaint(colours.brush);
  const paint = new konva.Shape({
    opacity: 0.5,
    // The mask is only drawn when the canvas is, so that all points of one frame are drawn together.
    sceneFunc(context) {
      const painted = maskPaint.pictureOf(mask.getState().strokes, size);
      if (painted) context.drawImage(painted.canvas, painted.x, painted.y, painted.width, painted.height);
    },
  });
  // The shadow makes the circle visible on a picture of the same colour.
  const ring = new konva.Circle({ shadowColor: 'black', shadowBlur: 3 });
  layers.scene.add(shown);
  marks.scene.add(paint, ring);

  const drawMarks = () => {
    const state = mask.getState();
    const line = RING_LINE / scale;
    const width = Math.max(currentToolSize(state), 2 * line);
    ring.setAttrs({
      ...pointer,
      visible: pointer !== null && scale > 0,
      // The outline is inside of the area that the brush covers.
      radius: (width - line) / 2,
      stroke: state.tool === 'eraser' ? colours.eraser : colours.brush,
      strokeWidth: line,
    });
    marks.scene.getLayer()?.batchDraw();
  };
  const unsubscribe = mask.subscribe(drawMarks);

  return {
    /** Shows the whole picture in the middle of the element, and never larger than its own size. */
    place(block: Size) {
      const room = {
        width: block.width - 2 * MARGIN,
        height: Math.min(innerHeight * WINDOW_HEIGHT_SHARE, block.height - 2 * MARGIN),
      };
      const shownSize = cropShownSize(size, room);
      scale = size.width > 0 ? shownSize.width / size.width : 0;
      origin = {
        x: Math.round((block.width - shownSize.width) / 2),
        y: Math.round((block.height - shownSize.height) / 2),
      };
      stage.size(block);
      for (const { scene } of [layers, marks]) {
        scene.setAttrs({ ...origin, scaleX: scale, scaleY: scale, visible: scale > 0 });
      }
      drawMarks();
      stage.batchDraw();
    },
    /**
     * Returns the point of the picture under the pointer. It can be outside of the picture. Null if no picture is
     * shown.
     */
    pointAt({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>): Point | null {
      if (scale === 0) return null;
      const { x, y } = stage.content.getBoundingClientRect();
      return { x: (clientX - x - origin.x) / scale, y: (clientY - y - origin.y) / scale };
    },
    /** Above the picture, the circle replaces the cursor. */
    showPointer(point: Point | null) {
      pointer = point && isOnPicture(point, size) ? point : null;
      stage.container().style.cursor = pointer ? 'none' : '';
      drawMarks();
    },
    stop() {
      unsubscribe();
      stage.container().style.cursor = '';
      for (const node of [shown, paint, ring] as Konva.Node[]) node.destroy();
    },
  };
}

export type MaskScene = ReturnType<typeof createMaskScene>;

export function isOnPicture({ x, y }: Point, { width, height }: Size): boolean {
  return x >= 0 && y >= 0 && x < width && y < height;
}

function maskCursorColoursOf(block: HTMLElement) {
  const style = getComputedStyle(block);
  return { brush: style.getPropertyValue('--color-red-500'), eraser: '#ffffff' };
}
