import type { LayerKinds } from './layer-kinds/layer-kinds';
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

/** Builds one part of the scene on the editor's stage. */
export type ScenePart = (env: SceneEnvironment, kinds: LayerKinds) => { stop(): void };

/**
 * In the order in which they are built, which fixes the place of each mark among the marks: every part adds its group
 * to `marksScene` at once, the lowest first.
 */
export const PARTS: readonly ScenePart[] = [
  createLayersPart,
  // What listens on the stage and draws nothing.
  createStagePointer,
  createStagePen,
  createStageTouch,
  createRestingMouse,
  // The marks.
  createLayerMarks,
  createCanvasHandles,
  createSnapGuideMarks,
  createBrushRing,
];
