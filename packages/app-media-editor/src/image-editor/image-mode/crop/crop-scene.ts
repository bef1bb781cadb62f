/*
 * Builds the Konva nodes of the crop window once and then updates them in place. The picture goes
 * into one group; the shade, box, grid and corner handles go into another. Each call of draw
 * copies new values to the nodes, while presses on the box or a handle go to the one listener set
 * by onPress. The rounded box is shared state: draw stores it, and the shade reads it when Konva
 * paints.
 */
import { type Box, type Corner, CORNERS, type Size } from '@velmora/core/media-editor/image-editor/geometry';
import { canvasHandleAt, canvasHandleCursor } from '@velmora/core/media-editor/image-editor/marks';
import type Konva from 'konva';
import { drawSmoothly } from '../../stage/layer-kinds/draw-smoothly';
import { createPointedHandle } from '../../stage/marks/pointed-handle';
import type { MarkColours } from '../../stage/scene-environment';
import type { StageLibrary } from '../../stage/stage-library';
import { BOX_LINE, cropDrawnBox, cropGridLines } from './crop-grid';

export interface CropDrawing {
  /**
   * While this is null, the shade, box, grid and handles are hidden.
   */
  picture: HTMLImageElement | null;
  /** The position and size of the picture within `shown`. */
  pictureBox: Box;
  /**
   * The size of the whole picture on screen, which is also the area the shade covers.
   */
  shown: Size;
  /** In pixels of `shown`. */
  box: Box;
  /** The diameter of a corner handle, including its outline. */
  handleSize: number;
}

export type CropPress = (pressed: 'box' | Corner, event: PointerEvent) => void;

const HANDLE_LINE = 2;
const SHADE = 'rgb(0 0 0 / 0.45)';

/** The picture of the window 裁切圖片, with the crop box above it. */
export function createCropScene(
  konva: StageLibrary,
  layersScene: Konva.Group,
  marksScene: Konva.Group,
  { white, primary }: Pick<MarkColours, 'white' | 'primary'>,
) {
  // Until onPress is called, a press does nothing.
  let pressListener: CropPress = () => {};
  const pointed = createPointedHandle({
    // Shapes on a canvas have no CSS cursor, so it is set on the stage's container. An absent
    // cursor becomes '', which removes the inline style.
    setCursor(cursor) {
      const stage = marksScene.getStage();
      if (stage) stage.container().style.cursor = cursor ?? '';
    },
  });
  // Makes a shape react to hovering and pressing. The listener is looked up at each press, so one
  // set later by onPress still works for nodes made here.
  const listenToPress = <Node extends Konva.Shape>(
    node: Node,
    pressed: 'box' | Corner,
    cursor: string,
  ): Node => {
    node.on('mouseenter', () => pointed.enter(node, cursor));
    node.on('mouseleave', () => pointed.leave(node));
    node.on('pointerdown', ({ evt }) => pressListener(pressed, evt));
    return node;
  };

  // The picture is darker, so that white lines are visible on a white picture too.
  const picture = new konva.Image({
    image: undefined,
    opacity: 0.5,
    listening: false,
    sceneFunc: drawSmoothly,
  });
  layersScene.add(picture);

  // Kept outside the shade, because sceneFunc runs later, when Konva paints the layer.
  let drawn: Box = { x: 0, y: 0, width: 0, height: 0 };
  const marks = new konva.Group({ visible: false });
  // The shade is one shape with a hole, because separate pieces would show seams on some screens.
  const shade = new konva.Shape({
    fill: SHADE,
    fillRule: 'evenodd',
    listening: false,
    // Under the even-odd rule a point inside both rectangles stays unfilled, which leaves the crop
    // box clear and shades the rest.
    sceneFunc(context, shape) {
      context.beginPath();
      context.rect(0, 0, shape.width(), shape.height());
      context.rect(drawn.x, drawn.y, drawn.width, drawn.height);
      context.fillShape(shape);
    },
  });
  // The transparent fill makes the inside of the box respond to the pointer too; without a fill,
  // only the outline could be pressed.
  const line = { stroke: white, strokeWidth: BOX_LINE, fill: 'transparent' };
  const box = listenToPress(new konva.Rect({ name: 'crop-box', ...line }), 'box', 'move');
  const grid = new konva.Group({ opacity: 0.5, listening: false });
  // As many nodes as cropGridLines returns at most, so draw can reuse them.
  const gridLines = Array.from({ length: 4 }, () => new konva.Line({ stroke: white, strokeWidth: 1 }));
  grid.add(...gridLines);
  const handles = CORNERS.map((corner) => {
    const look = { fill: primary, stroke: white, strokeWidth: HANDLE_LINE };
    const node = new konva.Circle({ name: 'crop-handle', corner, ...look });
    return { corner, node: listenToPress(node, corner, canvasHandleCursor(corner)) };
  });
  // Later children lie on top and get the pointer first. The handles must follow the box, or it
  // would take the presses at its corners.
  marks.add(shade, box, grid, ...handles.map(({ node }) => node));
  marksScene.add(marks);

  return {
    draw(drawing: CropDrawing) {
      const { shown, handleSize } = drawing;
      picture.setAttrs({ image: drawing.picture ?? undefined, ...drawing.pictureBox });
      drawn = cropDrawnBox(drawing.box);
      marks.visible(drawing.picture !== null);
      shade.size(shown);
      // Konva centres a stroke on the edge, so the rectangle is drawn half a line further in. With
      // x 10 and width 95 it gets x 11 and width 93, and the stroke reaches from 10 to 105.
      box.setAttrs({
        x: drawn.x + BOX_LINE / 2,
        y: drawn.y + BOX_LINE / 2,
        width: Math.max(drawn.width - BOX_LINE, 0),
        height: Math.max(drawn.height - BOX_LINE, 0),
      });
      const wanted = cropGridLines(drawn);
      // For a tiny box the loop below has nothing to do and the lines keep their old points, so
      // the group is hidden.
      grid.visible(wanted.length > 0);
      for (const [at, { from, to }] of wanted.entries()) {
        gridLines[at]!.points([from.x, from.y, to.x, to.y]);
      }
      for (const { corner, node } of handles) {
        const { x, y } = canvasHandleAt(corner, drawn);
        // Half of the outline lies outside the radius: a handle size of 16 gives a radius of 7,
        // and the stroke reaches 8.
        node.setAttrs({
          x: drawn.x + x,
          y: drawn.y + y,
          radius: Math.max((handleSize - HANDLE_LINE) / 2, 0),
        });
      }
    },
    onPress(listener: CropPress) {
      pressListener = listener;
    },
    destroy() {
      // A destroyed node sends no mouseleave, so each one is reported as left first. The two
      // groups passed in stay; only the nodes made here are destroyed.
      for (const node of [box, ...handles.map((handle) => handle.node)]) pointed.leave(node);
      picture.destroy();
      marks.destroy();
    },
  };
}

export type CropScene = ReturnType<typeof createCropScene>;
