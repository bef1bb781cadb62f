import { createListeners } from '@velmora/core/async/listeners';
import type { Layer, TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { TextParagraph } from '@velmora/core/media-editor/image-editor/text-runs';
import type { FontsSignal } from './fonts-signal';
import { layoutRichText, type MeasureText, type TextLayout } from './rich-text-layout';

/** The functions that parse and measure the text of layers. */
export interface TextSource {
  parse(html: string): readonly TextParagraph[];
  measure: MeasureText;
  fontsLoaded: FontsSignal;
}

/** The layouts of all text layers, for everything that draws or measures them. */
export interface TextBoxes {
  layoutOf(layer: TextLayer): TextLayout;
  /** Returns null if the layer is not a text. */
  textBox(layerId: string): TextLayout | null;
  /** Resolves once the fonts of the page have loaded. Never rejects. */
  settled(): Promise<void>;
  /** Calls the listener when all layouts have changed. Returns the function that unsubscribes. */
  subscribe(listener: () => void): () => void;
  release(): void;
}

/** Dragging the corner of a text measures the same text in many sizes, and most of them again at the next step. */
const MOST_KEPT_LAYOUTS = 200;

export function createTextBoxes({
  layerOf,
  parse,
  measure,
  fontsLoaded,
}: TextSource & { layerOf(layerId: string): Layer | undefined }): TextBoxes {
  let byLayer = new WeakMap<TextLayer, TextLayout>();
  /** The keys consist of the text and its styles. The least recently used layout is first. */
  const byWords = new Map<string, TextLayout>();
  const listeners = createListeners();
  const stopFonts = fontsLoaded.subscribe(() => {
    byLayer = new WeakMap();
    byWords.clear();
    listeners.tell();
  });

  function layoutOfWords({
    content,
    textAlign,
    defaultFontSize,
    defaultFontFamily,
    defaultColor,
  }: TextLayer): TextLayout {
    const defaults = {
      fontSize: defaultFontSize,
      fontFamily: defaultFontFamily,
      color: defaultColor,
      align: textAlign,
    };
    const key = JSON.stringify([defaults, content]);
    const layout = byWords.get(key) ?? layoutRichText(parse(content), defaults, measure);
    byWords.delete(key);
    byWords.set(key, layout);
    if (byWords.size > MOST_KEPT_LAYOUTS) byWords.delete(byWords.keys().next().value!);
    return layout;
  }

  function layoutOf(layer: TextLayer): TextLayout {
    const kept = byLayer.get(layer);
    if (kept) return kept;
    const layout = layoutOfWords(layer);
    byLayer.set(layer, layout);
    return layout;
  }

  return {
    layoutOf,
    textBox(layerId) {
      const layer = layerOf(layerId);
      return layer?.type === 'TEXT' ? layoutOf(layer) : null;
    },
    settled: fontsLoaded.ready,
    subscribe: listeners.on,
    release: stopFonts,
  };
}
