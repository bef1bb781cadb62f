import { clientPointOf, isMainPress, pathOf } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { type PenPlace, penPlaceOf } from './pen-place';

/** In the drawing mode, a press on the stage draws into the picked drawing, whatever it falls on. */
export const createStagePen: ScenePart = ({ stage, store, geometry, pointerSession }) => {
  const ground = { store, geometry };
  const container = stage.container();
  const canvasPointOf = (event: PointerEvent) => geometry.toCanvas(clientPointOf(event));
  const isPenOut = () => store.getState().toolMode === 'DRAWING';

  /** The pen's cursor at the pointer. Kept in every mode, because a key can take up the pen while the mouse rests. */
  let cursor = '';
  const showPen = () => {
    container.style.cursor = cursor;
    // A stylus scrolls as a finger does.
    stage.content.style.touchAction = 'none';
  };
  stage.on('pointermove.stage-pen', (event) => {
    cursor = penCursorOf(penPlaceOf(ground, event), event.evt);
    if (isPenOut()) showPen();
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
    // A hand that comes to rest beside the stylus draws nothing.
    const isPalm = isDrawing && evt.pointerType === 'touch';
    if (!isPenOut() || !isMainPress(evt) || isPalm) return;
    const { point, under } = penPlaceOf(ground, event);
    if (under === 'outside') return deselect();
    // Before the stroke begins, since this ends a drag that is still under way.
    pointerSession.track((at) => extendStroke(...pathOf(at).map(canvasPointOf)), endStroke, evt);
    if (!startStroke(point) && under === 'paper') deselect();
  });
  return {
    stop() {
      unsubscribe();
      stage.off('.stage-pen');
      // The design is saved after this.
      store.getState().endStroke();
    },
  };
};

/** Over all that the pen reaches, the brush ring stands for the mouse. Nothing else shows where a stylus is. */
function penCursorOf({ under }: PenPlace, { pointerType }: PointerEvent): string {
  if (under === 'outside') return '';
  return pointerType === 'mouse' ? 'none' : 'crosshair';
}
