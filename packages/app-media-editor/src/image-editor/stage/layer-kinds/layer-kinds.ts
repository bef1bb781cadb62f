import type { Layer, LayerType } from '@velmora/core/media-editor/image-editor/layer';
import { noTypedLayer } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import type { LayerKind } from '../layer-kind';
import type { SceneEnvironment } from '../scene-environment';
import { textKind } from '../text/text-kind';
import { drawingKind } from './drawing-kind';
import { pictureKind } from './picture-kind';

export interface LayerKinds {
  /** Undefined for a type of layer that this version does not know. */
  kindOf(layer: Layer): LayerKind | undefined;
  /** Combines the `watch` functions of all kinds. */
  watch(onStale: (layerId: string) => void): () => void;
}

/** What is needed to draw the layers, apart from a stage. `typedLayerId` is only given if text can be typed. */
export type LayerKindsEnvironment = Pick<
  SceneEnvironment,
  'konva' | 'pictureSources' | 'canvasSize' | 'textBoxes'
> &
  Partial<Pick<SceneEnvironment, 'typedLayerId'>>;

/** Creates the kinds for all types of layers, for one scene. */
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
