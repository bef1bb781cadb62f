import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { LayerType } from '@velmora/core/media-editor/image-editor/layer';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';
import { editorLayerIdOf } from '../layer-group';
import { clientPointOf } from '../pointer-session';
import type { StageGeometry } from '../stage-geometry';

/** Where the pointer would draw. The press, the cursor and the circle all use this, so that they always agree. */
export interface PenPlace {
  /** The point on the canvas. */
  point: Point;
  /** What is at this point. The pen can draw everywhere except "outside". */
  under: LayerType | 'canvas' | 'outside';
}

/** What is needed to find the place of the pen. */
export interface PenGround {
  store: ImageEditorStore;
  geometry: StageGeometry;
}

export function penPlaceOf(
  { store, geometry }: PenGround,
  { target, evt }: Pick<Konva.KonvaEventObject<PointerEvent>, 'target' | 'evt'>,
): PenPlace {
  const { layers, canvasSize } = store.getState();
  const point = geometry.toCanvas(clientPointOf(evt));
  const layerId = editorLayerIdOf(target);
  const layer = layers.find(({ id }) => id === layerId);
  if (layer && layer.type !== 'UNKNOWN') return { point, under: layer.type };
  const { x, y } = point;
  const isOnCanvas = x >= 0 && y >= 0 && x < canvasSize.width && y < canvasSize.height;
  return { point, under: isOnCanvas ? 'canvas' : 'outside' };
}
