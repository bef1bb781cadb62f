import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer, TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import { createSceneNodes, layersSettled, type SceneGround } from './scene-nodes';

export interface SceneSyncParts extends SceneGround {
  source: SceneSource;
  /** Only called if a layer on the stage has changed. */
  requestDraw(): void;
  /** Sets the cursor of the layer under the pointer. Null if there is none. */
  setCursor(cursor: string | null): void;
}

export interface SceneSource {
  layers(): readonly Layer[];
  canvasSize(): Size;
  textBox: TextBoxOf;
  subscribe(listener: () => void): () => void;
}

/** Updates the scene whenever the layers of the source change. */
export function createSceneSync({ source, requestDraw, setCursor, ...ground }: SceneSyncParts) {
  let pointedId: string | null = null;
  const leave = (layerId: string) => {
    if (pointedId !== layerId) return;
    pointedId = null;
    setCursor(null);
  };
  const nodes = createSceneNodes(ground, {
    made({ layer: { id }, kind, group }) {
      group.on('mouseenter', () => {
        pointedId = id;
        setCursor(kind.cursor);
      });
      group.on('mouseleave', () => leave(id));
    },
    removed: leave,
  });
  const follow = (staleId?: string) => {
    const { textBox } = source;
    const snapshot = { layers: source.layers(), canvasSize: source.canvasSize(), textBox };
    if (nodes.follow(snapshot, (layerId) => layerId === staleId)) requestDraw();
  };

  const unsubscribe = source.subscribe(() => follow());
  const unwatch = ground.kinds.watch(follow);
  follow();
  return {
    stop() {
      unsubscribe();
      unwatch();
      nodes.clear();
    },
    settled: () => layersSettled(ground.kinds, source.layers()),
  };
}
