import { clientPointOf, isMainPress, pathOf } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { type PenPlace, penPlaceOf } from './pen-place';

/** In the drawing mode, a press on the canvas draws into the selected drawing, whatever is at that point. */
export const createStagePen: ScenePart = ({ stage, store, geometry, pointerSession }) => {
  const ground = { store, geometry };
  const container = stage.container();
  const canvasPointOf = (event: PointerEvent) => geometry.toCanvas(clientPointOf(event));
  const isPenActive = () => store.getState().toolMode === 'DRAWING';

  /**
   * The cursor that the pen would have. It is updated in every mode, because a key can switch to the pen while the
   * mouse does not move.
   */
  let cursor = '';
  const showPen = () => {
    container.style.cursor = cursor;
    // Without this, a stylus would scroll as a finger does.
    stage.content.style.touchAction = 'none';
  };
  stage.on('pointermove.stage-pen', (event) => {
    cursor = penCursorOf(penPlaceOf(ground, event), event.evt);
    if (isPenActive()) showPen();
  });
  stage.on('pointerleave.stage-pen', ({ target }) => {
    if (target === stage) cursor = '';
  });
  const unsubscribe = store.subscribe(({ toolMode }, before) => {
    if (toolMode === before.toolMode) return;
    if (toolMode === 'DRAWING') showPen();
    else if (before.toolMode === 'DRAWING') stage.content.style.touchAction = '';
  });

  stage.on('pointerdown.stage-pen', (event) => {
    const { isDrawing, startStroke, extendStroke, endStroke, deselect } = store.getState();
    const { evt } = event;
    // A hand that touches the screen while the stylus is used must not draw.
    const isPalm = isDrawing && evt.pointerType === 'touch';
    if (!isPenActive() || !isMainPress(evt) || isPalm) return;
    const { point, under } = penPlaceOf(ground, event);
    if (under === 'outside') return deselect();
    // `track` is called before the new line begins, because it ends a drag that is still running.
    pointerSession.track((at) => extendStroke(...pathOf(at).map(canvasPointOf)), endStroke, evt);
    if (!startStroke(point) && under === 'canvas') deselect();
  });
  return {
    stop() {
      unsubscribe();
      stage.off('.stage-pen');
      // The design is saved after this, so the line that is being drawn must be complete.
      store.getState().endStroke();
    },
  };
};

/** Wherever the mouse can draw, the circle replaces the cursor. A stylus has no circle, so it needs a cursor. */
function penCursorOf({ under }: PenPlace, { pointerType }: PointerEvent): string {
  if (under === 'outside') return '';
  return pointerType === 'mouse' ? 'none' : 'crosshair';
}
