import { createLayerKinds, type LayerKinds } from './layer-kinds/layer-kinds';
import { createLayersPart } from './layers-part';
import { createCanvasHandles } from './marks/canvas-handles';
import { createLayerMarks } from './marks/layer-marks';
import { createRestingMouse } from './marks/resting-mouse';
import { createSnapGuideMarks } from './marks/snap-guide-marks';
import { createStagePointer } from './marks/stage-pointer';
import { createStageTouch } from './marks/stage-touch';
import { createBrushRing } from './pen/brush-ring';
import { createStagePen } from './pen/stage-pen';
import type { SceneEnvironment } from './scene-environment';

/** Creates one part of the editor's stage. */
export type ScenePart = (env: SceneEnvironment, kinds: LayerKinds) => { stop(): void };

/**
 * The parts are created in this order. It decides what covers what, because each part adds its group to `marksScene` at
 * once, starting with the lowest.
 */
export const PARTS: readonly ScenePart[] = [
  createLayersPart,
  // These parts only have listeners and draw nothing.
  createStagePointer,
  createStagePen,
  createStageTouch,
  createRestingMouse,
  // These parts draw frames, handles and guides.
  createLayerMarks,
  createCanvasHandles,
  createSnapGuideMarks,
  createBrushRing,
];

/** Creates everything that is drawn on the editor's stage, and all its listeners. */
export function createEditorScene(env: SceneEnvironment) {
  const kinds = createLayerKinds(env);
  const parts = PARTS.map((createPart) => createPart(env, kinds));
  return {
    stop: () => parts.toReversed().forEach((part) => part.stop()),
  };
}
