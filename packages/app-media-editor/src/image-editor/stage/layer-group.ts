import type { Box } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { layerMiddleOf } from '@velmora/core/media-editor/image-editor/layer-box';
import type Konva from 'konva';

/** The group of each layer on a stage. Its id is that of the layer. */
export const EDITOR_LAYER_NAME = 'editor-layer';

/** Puts a group's origin at the layer's own place, and turns and scales it about the middle of the layer's box. */
export function layerGroupPlaceOf({ x, y, rotation, scale }: Layer, box: Box) {
  const middle = layerMiddleOf(box);
  return {
    ...middle,
    offsetX: middle.x - x,
    offsetY: middle.y - y,
    rotation,
    scaleX: scale,
    scaleY: scale,
  };
}

/** The layer that a node of the stage belongs to. Null for a mark, and for the stage itself. */
export function editorLayerIdOf(node: Konva.Node | null): string | null {
  for (let at = node; at; at = at.getParent()) {
    if (at.name() === EDITOR_LAYER_NAME) return at.id();
  }
  return null;
}
