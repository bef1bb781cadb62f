/*
 * Connects the text layouts to the browser and to the store: the page supplies the parser, the
 * measurer and the font signal, and the store supplies the layers.
 */
import { textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useCallback } from 'react';
import { useBuiltByEffect } from '../built-by-effect';
import { fontsLoadedSignal } from './fonts-signal';
import { createTextBoxes, type TextBoxes, type TextSource } from './text-boxes';
import { createTextMeasurer } from './text-measurer';

/** Parses and measures text with the browser. */
export function pageTextSource(): TextSource {
  return { parse: textRunsOf, measure: createTextMeasurer(), fontsLoaded: fontsLoadedSignal(document) };
}

/** Returns the text layouts of a canvas while that is mounted. */
export function useStageTextBoxes(store: ImageEditorStore): TextBoxes | null {
  const build = useCallback(() => {
    const textBoxes = createTextBoxes({
      ...pageTextSource(),
      // The store is read again at each call, so a lookup finds the layer as it is then, or
      // undefined if it was deleted.
      layerOf: (id) => store.getState().layers.find((layer) => layer.id === id),
    });
    return { thing: textBoxes, release: textBoxes.release };
  }, [store]);
  return useBuiltByEffect(build);
}
