import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextBoxOf } from '@velmora/core/media-editor/image-editor/layer';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import type { TypedLayerId } from '@velmora/hooks/media-editor/image-editor/typed-layer-id';
import type Konva from 'konva';
import type { PictureSources } from './picture-sources';
import type { PointerSession } from './pointer-session';
import type { StageGeometry } from './stage-geometry';
import type { StageLibrary } from './stage-library';
import type { TextBoxes } from './text/text-boxes';

/** What every part of the editor's stage can use. */
export interface SceneEnvironment {
  konva: StageLibrary;
  store: ImageEditorStore;
  stage: Konva.Stage;
  layersScene: Konva.Group;
  /** Contains the marks: the frames, handles and guides that are drawn over the layers. */
  marksScene: Konva.Group;
  geometry: StageGeometry;
  /** Everything that is requested within one animation frame is drawn together. */
  requestDraw(): void;
  pictureSources: PictureSources;
  canvasSize: CanvasSizeNow;
  textBox: TextBoxOf;
  textBoxes: TextBoxes;
  typedLayerId: TypedLayerId;
  markColours: MarkColours;
  /** The pointer session of the canvas. Any new drag ends the previous one. */
  pointerSession: PointerSession;
}

export interface MarkColours {
  primary: string;
  white: string;
  /** The colours of snap guides at the canvas, and at other layers. */
  canvasGuide: string;
  layerGuide: string;
}

export interface CanvasSizeNow {
  (): Size;
  /** Calls the listener only if the size has changed. Returns the function that unsubscribes. */
  subscribe(listener: () => void): () => void;
}

export function canvasSizeOf(store: ImageEditorStore): CanvasSizeNow {
  const subscribe = (listener: () => void) =>
    store.subscribe(({ canvasSize: { width, height } }, { canvasSize: before }) => {
      if (width !== before.width || height !== before.height) listener();
    });
  return Object.assign(() => store.getState().canvasSize, { subscribe });
}
