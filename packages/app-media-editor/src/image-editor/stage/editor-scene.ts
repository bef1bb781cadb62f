import { createLayerKinds } from './layer-kinds/layer-kinds';
import type { SceneEnvironment } from './scene-environment';
import { PARTS } from './scene-parts';

/** Creates everything that is drawn on the editor's stage, and all its listeners. */
export function createEditorScene(env: SceneEnvironment) {
  const kinds = createLayerKinds(env);
  const parts = PARTS.map((createPart) => createPart(env, kinds));
  return {
    stop: () => parts.toReversed().forEach((part) => part.stop()),
  };
}
