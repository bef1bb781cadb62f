import type { Layer, LayerType } from '@velmora/core/media-editor/image-editor/layer';
import type { LayerKind } from '../layer-kind';
import type { SceneEnvironment } from '../scene-environment';

export interface LayerKinds {
  /** Undefined for a layer of a type that this build does not know. */
  kindOf(layer: Layer): LayerKind | undefined;
  /** The `watch` of every kind that has one. */
  watch(onStale: (layerId: string) => void): () => void;
}

/** What a drawing of the layers needs besides a stage. Without `typedLayerId`, no text is typed in. */
export type LayerKindsEnvironment = Pick<
  SceneEnvironment,
  'konva' | 'pictureSources' | 'canvasSize' | 'textBoxes'
> &
  Partial<Pick<SceneEnvironment, 'typedLayerId'>>;

/** The drawers of every type of layer, for one scene. */
export function createLayerKinds(_env: LayerKindsEnvironment): LayerKinds {
  const kinds: Partial<Record<LayerType, LayerKind>> = {};
  return {
    kindOf: (layer) => (layer.type === 'UNKNOWN' ? undefined : kinds[layer.type]),
    watch(onStale) {
      const stops = Object.values(kinds).map((kind) => kind.watch?.(onStale));
      return () => stops.forEach((stop) => stop?.());
    },
  };
}
