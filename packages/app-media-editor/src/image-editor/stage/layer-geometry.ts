import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import { layerBarAnchorOf } from '@velmora/core/media-editor/image-editor/layer-bar';
import { layerBoxOf, layerMiddleOf } from '@velmora/core/media-editor/image-editor/layer-box';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';
import { editorLayerIdOf } from './layer-group';
import { type StageGeometry, stagePointOf } from './stage-geometry';
import type { TextBoxes } from './text/text-boxes';

/** Where the Layer Bar of a layer stands in the window. */
export interface BarPlace {
  /** The middle of the bar. */
  left: number;
  /** Its upper edge. */
  top: number;
}

/** Where the layers stand, for the parts of the editor beside the stage. */
export interface LayerGeometry {
  /** The same object until the bar moves. Null for a layer without a box. */
  barPlaceOf(layerId: string): BarPlace | null;
  /** Calls whenever a bar may have moved. Returns what unsubscribes. */
  subscribe(listener: () => void): () => void;
  /** The point of the canvas about which the layer turns. */
  middleOf(layerId: string): Point | null;
  toCanvas(client: Point): Point;
  textBox: TextBoxOf;
  /** The layer that is drawn at a point of the window. */
  layerIdAt(clientX: number, clientY: number): string | null;
}

export interface LayerGeometryParts {
  store: ImageEditorStore;
  stage: Konva.Stage;
  geometry: StageGeometry;
  textBoxes: TextBoxes;
}

const BAR_DISTANCE_PX = 12;

export function createStageLayerGeometry({
  store,
  stage,
  geometry,
  textBoxes,
}: LayerGeometryParts): LayerGeometry {
  const { textBox } = textBoxes;
  const samePlace = createBarPlaceMemo();
  const layerOf = (layerId: string) => store.getState().layers.find(({ id }) => id === layerId);
  return {
    barPlaceOf(layerId) {
      const layer = layerOf(layerId);
      const anchor = layer && layerBarAnchorOf(layer, store.getState().canvasSize, textBox);
      if (!anchor) return samePlace(layerId, null);
      const { x, y } = geometry.toClient(anchor);
      return samePlace(layerId, { left: x, top: y + BAR_DISTANCE_PX });
    },
    subscribe(listener) {
      const tell = () => listener();
      const stops = [store.subscribe(tell), geometry.subscribe(tell), textBoxes.subscribe(tell)];
      window.addEventListener('resize', tell);
      // Any box around the stage may scroll, and the event of a scroll does not bubble.
      window.addEventListener('scroll', tell, { capture: true, passive: true });
      return () => {
        for (const stop of stops) stop();
        window.removeEventListener('resize', tell);
        window.removeEventListener('scroll', tell, { capture: true });
      };
    },
    middleOf(layerId) {
      const layer = layerOf(layerId);
      const box = layer && layerBoxOf(layer, store.getState().canvasSize, textBox);
      return box ? layerMiddleOf(box) : null;
    },
    toCanvas: geometry.toCanvas,
    textBox,
    layerIdAt(clientX, clientY) {
      const point = geometry.toCanvas({ x: clientX, y: clientY });
      return editorLayerIdOf(stage.getIntersection(stagePointOf(geometry.viewport(), point)));
    },
  };
}

/** Returns the last place of a layer again while it has not moved, so that a component which follows it rests. */
export function createBarPlaceMemo() {
  const places = new Map<string, BarPlace>();
  return (layerId: string, now: BarPlace | null): BarPlace | null => {
    const before = places.get(layerId);
    if (now && before?.left === now.left && before.top === now.top) return before;
    if (now) places.set(layerId, now);
    else places.delete(layerId);
    return now;
  };
}
