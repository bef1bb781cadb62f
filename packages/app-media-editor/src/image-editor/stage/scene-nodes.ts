import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer, TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import { layerBoxOf } from '@velmora/core/media-editor/image-editor/layer-box';
import type Konva from 'konva';
import type { LayerKind } from './layer-kind';
import type { LayerKinds } from './layer-kinds/layer-kinds';
import { EDITOR_LAYER_NAME, layerGroupPlaceOf } from './layer-group';
import type { StageLibrary } from './stage-library';

/** The state of the layers at one moment, as a scene draws it. */
export interface SceneSnapshot {
  /** The bottom layer first. */
  layers: readonly Layer[];
  canvasSize: Size;
  textBox: TextBoxOf;
}

/** The scene in which the layers are drawn, and the kinds that draw them. */
export interface SceneGround {
  konva: Pick<StageLibrary, 'Group'>;
  scene: Konva.Group;
  kinds: LayerKinds;
}

export interface DrawnLayer {
  layer: Layer;
  kind: LayerKind;
  group: Konva.Group;
  content: Konva.Group;
}

export interface SceneNodesHooks {
  made?(drawn: DrawnLayer): void;
  removed?(layerId: string): void;
}

/** Keeps one group in the scene for each layer that can be drawn. A layer whose object has not changed is skipped. */
export function createSceneNodes({ konva, scene, kinds }: SceneGround, hooks: SceneNodesHooks = {}) {
  const drawnLayers = new Map<string, DrawnLayer>();

  const remove = ({ layer: { id }, group }: DrawnLayer) => {
    group.destroy();
    drawnLayers.delete(id);
    hooks.removed?.(id);
  };

  /**
   * Draws the layer if that is needed, or removes its group if it can no longer be drawn. Returns whether anything
   * changed.
   */
  const drawLayer = (layer: Layer, { canvasSize, textBox }: SceneSnapshot, isStale: boolean): boolean => {
    const kind = kinds.kindOf(layer);
    const drawn = drawnLayers.get(layer.id);
    if (drawn?.layer === layer && !isStale) return false;

    const box = kind ? layerBoxOf(layer, canvasSize, textBox) : null;
    if (drawn && (drawn.kind !== kind || !box)) remove(drawn);
    if (!kind || !box) return drawn !== undefined;

    const look = {
      ...layerGroupPlaceOf(layer, box),
      opacity: layer.opacity,
      visible: layer.isVisible,
      listening: !layer.isLocked,
    };
    const kept = drawnLayers.get(layer.id);
    if (kept) {
      kept.group.setAttrs(look);
      kind.redraw(kept.content, layer);
      kept.layer = layer;
      return true;
    }
    const group = new konva.Group({ id: layer.id, name: EDITOR_LAYER_NAME, ...look });
    const content = kind.make(layer);
    group.add(content);
    scene.add(group);
    const made = { layer, kind, group, content };
    drawnLayers.set(layer.id, made);
    hooks.made?.(made);
    return true;
  };

  return {
    /** Returns whether anything changed. */
    follow(snapshot: SceneSnapshot, isStale: (layerId: string) => boolean = () => false): boolean {
      let hasChanged = false;
      const ids = new Set<string>();
      for (const layer of snapshot.layers) {
        ids.add(layer.id);
        if (drawLayer(layer, snapshot, isStale(layer.id))) hasChanged = true;
      }
      for (const drawn of drawnLayers.values()) {
        if (ids.has(drawn.layer.id)) continue;
        remove(drawn);
        hasChanged = true;
      }
      const groups = snapshot.layers.flatMap(({ id }) => drawnLayers.get(id)?.group ?? []);
      if (groups.some((group, at) => scene.children[at] !== group)) {
        for (const group of groups) group.moveToTop();
        hasChanged = true;
      }
      return hasChanged;
    },
    clear: () => [...drawnLayers.values()].forEach(remove),
  };
}

/** Resolves once everything that the layers need has loaded or failed. Never rejects. */
export async function layersSettled(kinds: LayerKinds, layers: readonly Layer[]): Promise<void> {
  await Promise.all(layers.map(async (layer) => kinds.kindOf(layer)?.settled(layer)));
}
