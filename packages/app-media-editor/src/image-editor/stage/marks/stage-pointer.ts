import type Konva from 'konva';
import { editorLayerIdOf } from '../layer-group';
import { isMainPress } from '../pointer-session';
import type { ScenePart } from '../scene-parts';
import { trackClientDrag } from './track-client-drag';

/** A press on a layer selects it and may drag it. A press beside the layers clears the selection. */
export const createStagePointer: ScenePart = ({ stage, marksScene, store, textBox, pointerSession }) => {
  const press = (evt: PointerEvent, target: Konva.Node) => {
    const { toolMode, startLayerDrag, deselect } = store.getState();
    // The pen, the handles and the frames handle their own presses.
    if (!isMainPress(evt) || toolMode === 'DRAWING' || marksScene.isAncestorOf(target)) return;
    const layerId = editorLayerIdOf(target);
    if (layerId === null) return deselect();
    const drag = startLayerDrag(layerId, textBox);
    if (drag) trackClientDrag(pointerSession, evt, drag);
  };
  stage.on('pointerdown.stage-pointer', ({ evt, target }) => press(evt, target));
  return { stop: () => void stage.off('.stage-pointer') };
};
