import type { Box } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { layerMiddleOf } from '@velmora/core/media-editor/image-editor/layer-box';
import type Konva from 'konva';

/** The name of the group that contains each layer on a stage. The id of the group is that of the layer. */
export const EDITOR_LAYER_NAME = 'editor-layer';

/**
 * Returns the position of a group: its origin is that of the layer, and it is rotated and scaled around the middle of
 * the layer's rectangle.
 */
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

/**
 * Returns the id of the layer to which a node belongs. Null for other nodes, such as handles, and for the stage itself.
 */
export function editorLayerIdOf(node: Konva.Node | null): string | null {
  for (let at = node; at; at = at.getParent()) {
    if (at.name() === EDITOR_LAYER_NAME) return at.id();
  }
  return null;
}
