/*
 * Shows a round handle at each place in `CANVAS_HANDLES` while the canvas mode is on, and turns a
 * drag of one into a resize of the canvas. The store drives everything: a press starts a resize
 * there, each move changes it, and `follow` then puts the handles at their new places. The nodes
 * are created once and only hidden in other modes.
 */
import { viewportScaleOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Handle } from '@velmora/core/media-editor/image-editor/geometry';
import {
  CANVAS_HANDLES,
  canvasHandleAt,
  canvasHandleCursor,
  marksScaleOf,
} from '@velmora/core/media-editor/image-editor/marks';
import { isMainPress } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { createStageCursor } from '../stage-cursor';
import { createPointedHandle } from './pointed-handle';
import { trackClientDrag } from './track-client-drag';

const RADIUS = 7;
const LINE = 2;
/** The width of an invisible outline by which a handle can be grabbed too. Half of it is outside of the circle. */
const REACH = 8;

/** The handles that resize the canvas itself, in the canvas mode. */
export const createCanvasHandles: ScenePart = (env) => {
  const { konva, store, marksScene, markColours, pointerSession, textBox } = env;
  const group = new konva.Group({ name: 'canvas-handles', visible: false });
  marksScene.add(group);
  const cursor = createStageCursor(marksScene, store);
  const pointed = createPointedHandle(cursor);

  const press = (corner: Handle, event: PointerEvent) => {
    if (!isMainPress(event)) return;
    const resize = store.getState().startCanvasResize(corner, textBox);
    // The distance is measured in the window, because dragging a left or top handle moves the canvas and its
    // coordinates.
    trackClientDrag(pointerSession, event, {
      move(clientDx, clientDy, disableSnap) {
        // The zoom is read at each move. At a scale of 0.5, a drag of 30 pixels in the window is
        // 60 units on the canvas.
        const scale = viewportScaleOf(store.getState().canvasZoom);
        resize.move(clientDx / scale, clientDy / scale, disableSnap);
      },
      end() {
        cursor.holdCursor(null);
        resize.end();
      },
    });
    cursor.holdCursor(canvasHandleCursor(corner));
  };

  const handles = CANVAS_HANDLES.map((corner) => {
    const look = { fill: markColours.primary, stroke: markColours.white };
    const handle = new konva.Circle({ name: 'canvas-handle', corner, ...look });
    handle.on('mouseenter', () => pointed.enter(handle, canvasHandleCursor(corner)));
    handle.on('mouseleave', () => pointed.leave(handle));
    handle.on('pointerdown', ({ evt }) => press(corner, evt));
    group.add(handle);
    return { corner, handle };
  });
  const hide = () => {
    group.visible(false);
    // A handle that is hidden under the pointer may get no `mouseleave`, so it is left here.
    for (const { handle } of handles) pointed.leave(handle);
  };

  const follow = () => {
    const { toolMode, canvasSize, canvasZoom } = store.getState();
    if (toolMode !== 'CANVAS') return hide();
    group.visible(true);
    // Dividing by the scale cancels the zoom. At 0.5 the radius is 14 units, and presses count up
    // to 14 + 8 = 22 units from the centre.
    const scale = marksScaleOf(canvasZoom);
    for (const { corner, handle } of handles) {
      handle.setAttrs({
        ...canvasHandleAt(corner, canvasSize),
        radius: RADIUS / scale,
        strokeWidth: LINE / scale,
        hitStrokeWidth: REACH / scale,
      });
    }
  };
  follow();
  const unsubscribe = store.subscribe(follow);
  return {
    stop() {
      // Comes first, so that `follow` cannot run on destroyed nodes.
      unsubscribe();
      hide();
      group.destroy();
    },
  };
};
