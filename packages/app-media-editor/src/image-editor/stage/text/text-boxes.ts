import { createListeners } from '@velmora/core/async/listeners';
import type { Layer, TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { TextParagraph } from '@velmora/core/media-editor/image-editor/text-runs';
import type { FontsSignal } from './fonts-signal';
import { layoutRichText, type MeasureText, type TextLayout } from './rich-text-layout';

/** How the words of text layers are read and measured. */
export interface TextSource {
  parse(html: string): readonly TextParagraph[];
  measure: MeasureText;
  fontsLoaded: FontsSignal;
}

/** The one layout of each text layer, for everything that draws or measures it. */
export interface TextBoxes {
  layoutOf(layer: TextLayer): TextLayout;
  /** Null when the layer is no text. */
  textBox(layerId: string): TextLayout | null;
  /** Resolves once the fonts of the page have loaded. Never rejects. */
  settled(): Promise<void>;
  /** Calls when every layout must be read again. Returns what unsubscribes. */
  subscribe(listener: () => void): () => void;
  release(): void;
}

/** A drag of a text's corner measures the same words in many sizes, and most of them again at the next step. */
const MOST_KEPT_LAYOUTS = 200;

export function createTextBoxes({
  layerOf,
  parse,
  measure,
  fontsLoaded,
}: TextSource & { layerOf(layerId: string): Layer | undefined }): TextBoxes {
  let byLayer = new WeakMap<TextLayer, TextLayout>();
  /** By the words and what they are laid out with. The one used longest ago comes first. */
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
