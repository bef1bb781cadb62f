import type { ScenePart } from './scene-parts';
import { createSceneSync } from './scene-sync';
import { createStageCursor } from './stage-cursor';

/** Draws the layers, and sets the cursor for the one under the pointer. */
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
  // A key can switch off the pen while the pointer is above a layer. That layer then gets no new pointer event.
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
