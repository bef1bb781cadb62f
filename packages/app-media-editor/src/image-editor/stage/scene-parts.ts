import type { LayerKinds } from './layer-kinds/layer-kinds';
import { createLayersPart } from './layers-part';
import type { SceneEnvironment } from './scene-environment';

/** Builds one part of the scene on the editor's stage. */
export type ScenePart = (env: SceneEnvironment, kinds: LayerKinds) => { stop(): void };

/**
 * In the order in which they are built, which fixes the place of each mark among the marks: every part adds its group
 * to `marksScene` at once, the lowest first.
 */
export const PARTS: readonly ScenePart[] = [
  createLayersPart,
  // What listens on the stage and draws nothing: the stage pointer, the stage pen, the stage touch.
  // The marks: of the picked layer, the canvas handles, the snap guides, the brush ring.
];
