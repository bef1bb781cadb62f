import type { ScenePart } from './scene-parts';
import { createSceneSync } from './scene-sync';
import { createStageCursor } from './stage-cursor';

/** Draws the layers, and shows the cursor of the one under the pointer. */
export const createLayersPart: ScenePart = (env, kinds) => {
  const { konva, store, layersScene: scene, requestDraw, textBox } = env;
  const stageCursor = createStageCursor(scene, store);
  let cursor: string | null = null;

  const sync = createSceneSync({
    konva,
    scene,
    kinds,
    requestDraw,
    source: {
      layers: () => store.getState().layers,
      canvasSize: () => store.getState().canvasSize,
      textBox,
      subscribe: store.subscribe,
    },
    setCursor(next) {
      cursor = next;
      stageCursor.setCursor(next);
    },
  });
  // A key can put the pen away while the pointer rests on a layer, which then hears no new pointer.
  const unsubscribe = store.subscribe(({ toolMode }, before) => {
    if (before.toolMode === 'DRAWING' && toolMode !== 'DRAWING') stageCursor.setCursor(cursor);
  });
  return {
    stop() {
      unsubscribe();
      sync.stop();
    },
  };
};
