import type { Layer, LayerType } from '@velmora/core/media-editor/image-editor/layer';
import { noTypedLayer } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import type { LayerKind } from '../layer-kind';
import type { SceneEnvironment } from '../scene-environment';
import { textKind } from '../text/text-kind';
import { drawingKind } from './drawing-kind';
import { pictureKind } from './picture-kind';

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
export function createLayerKinds({
  konva,
  pictureSources,
  canvasSize,
  textBoxes,
  typedLayerId = noTypedLayer,
}: LayerKindsEnvironment): LayerKinds {
  const kinds: Record<LayerType, LayerKind> = {
    IMAGE: pictureKind(konva, pictureSources),
    DRAWING: drawingKind(konva, canvasSize),
    TEXT: textKind(konva, textBoxes, typedLayerId),
  };
  return {
    kindOf: (layer) => (layer.type === 'UNKNOWN' ? undefined : kinds[layer.type]),
    watch(onStale) {
      const stops = Object.values(kinds).map((kind) => kind.watch?.(onStale));
      return () => stops.forEach((stop) => stop?.());
    },
  };
}
