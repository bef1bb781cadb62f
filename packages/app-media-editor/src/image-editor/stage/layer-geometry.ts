import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import { layerBarAnchorOf } from '@velmora/core/media-editor/image-editor/layer-bar';
import { layerBoxOf, layerMiddleOf } from '@velmora/core/media-editor/image-editor/layer-box';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type Konva from 'konva';
import { editorLayerIdOf } from './layer-group';
import { type StageGeometry, stagePointOf } from './stage-geometry';
import type { TextBoxes } from './text/text-boxes';

/** The position of a layer's toolbar in the window. */
export interface BarPlace {
  /** The middle of the toolbar. */
  left: number;
  /** The top of the toolbar. */
  top: number;
}

/** The positions of the layers, for the parts of the editor outside of the canvas. */
export interface LayerGeometry {
  /** Returns the same object until the toolbar moves, and null if the layer does not exist or cannot be measured. */
  barPlaceOf(layerId: string): BarPlace | null;
  /** Calls the listener whenever a toolbar may have moved. Returns the function that unsubscribes. */
  subscribe(listener: () => void): () => void;
  /** Returns the centre of the layer's rotation on the canvas. */
  middleOf(layerId: string): Point | null;
  toCanvas(client: Point): Point;
  textBox: TextBoxOf;
  /** Returns the id of the layer at a point of the window. */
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
      // Any element around the canvas may scroll, and scroll events don't bubble.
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

/**
 * Returns the previous object if the position of a layer has not changed, so that components are not rendered again.
 */
function createBarPlaceMemo() {
  const places = new Map<string, BarPlace>();
  return (layerId: string, now: BarPlace | null): BarPlace | null => {
    const before = places.get(layerId);
    if (now && before?.left === now.left && before.top === now.top) return before;
    if (now) places.set(layerId, now);
    else places.delete(layerId);
    return now;
  };
}
