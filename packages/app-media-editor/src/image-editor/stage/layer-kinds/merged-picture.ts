import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { drawSceneOnce } from '../draw-scene-once';
import { createPictureSources, type PictureSources } from '../picture-sources';
import { pngOfCanvas } from '../png-of-canvas';
import type { StageLibrary } from '../stage-library';
import { createTextBoxes, type TextSource } from '../text/text-boxes';
import { createLayerKinds } from './layer-kinds';

export interface MergedPictureParts {
  konva: StageLibrary;
  /** The pictures of the editor's canvas. So a picture that is visible there is never missing in the export. */
  stagePictures(): PictureSources | null;
  text: TextSource;
}

/**
 * Exports the canvas as one PNG with one pixel for each unit, independent of the screen. A picture that the canvas
 * shows as missing is left out. If another one fails during the export, the person has not seen that, so the whole
 * export fails.
 */
export function createMergedPictureDrawer({ konva, stagePictures, text }: MergedPictureParts) {
  return async (layers: readonly Layer[], canvasSize: Size): Promise<string> => {
    const shownPictures = stagePictures();
    if (!shownPictures) throw new Error('The stage that shows the layers is not there yet.');
    const shown = layers.filter(({ isVisible }) => isVisible);
    const sources = shown.flatMap((layer) => (layer.type === 'IMAGE' ? [pictureSourceOf(layer)] : []));
    const wanted = sources.filter((source) => !shownPictures.hasFailed(source));

    const pictureSources = createPictureSources(shownPictures.whenLoaded);
    const textBoxes = createTextBoxes({ ...text, layerOf: (id) => shown.find((layer) => layer.id === id) });
    const neverChanges = Object.assign(() => canvasSize, { subscribe: () => () => {} });
    const kinds = createLayerKinds({ konva, pictureSources, canvasSize: neverChanges, textBoxes });
    const scene = new konva.Group();
    try {
      const snapshot = { layers: shown, canvasSize, textBox: textBoxes.textBox };
      await drawSceneOnce({ konva, scene, kinds, snapshot }).settled();
      if (wanted.some((source) => !pictureSources.get(source))) {
        throw new Error('A picture could not be loaded, so the drawing would not be whole.');
      }
      return await pngOfCanvas(scene.toCanvas({ x: 0, y: 0, ...canvasSize, pixelRatio: 1 }));
    } finally {
      scene.destroy();
      pictureSources.release();
      textBoxes.release();
    }
  };
}
