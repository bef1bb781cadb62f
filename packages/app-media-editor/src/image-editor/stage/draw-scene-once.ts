import { createSceneNodes, layersSettled, type SceneGround, type SceneSnapshot } from './scene-nodes';

/** Draws the layers once and follows no changes. The caller owns the stage. */
export function drawSceneOnce({ snapshot, ...ground }: SceneGround & { snapshot: SceneSnapshot }) {
  const nodes = createSceneNodes(ground);
  nodes.follow(snapshot);
  return {
    /** Resolves once the layers are drawn with everything that could be loaded. Never rejects. */
    async settled(): Promise<void> {
      await layersSettled(ground.kinds, snapshot.layers);
      nodes.follow(snapshot, () => true);
    },
  };
}
