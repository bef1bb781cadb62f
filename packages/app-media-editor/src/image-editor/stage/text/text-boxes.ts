import type { Box, Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { TextLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { TextRun } from '@velmora/core/media-editor/image-editor/text-runs';

/** All numbers are in the layer's own units, from the top left corner of its box. */
export interface TextLayout extends Size {
  /** From the top. */
  lines: readonly TextLine[];
}

export interface TextLine extends Box {
  /** Its y. */
  baseline: number;
  runs: readonly PlacedRun[];
}

export interface PlacedRun extends TextRun {
  color: string;
  fontSize: number;
  fontFamily: string;
  /** Its left end. */
  x: number;
  width: number;
}

/** Keeps one layout for each text layer, for everything that draws it or needs its size. */
export interface TextBoxes {
  layoutOf(layer: TextLayer): TextLayout;
  /** Null when no text layer has that id. */
  textBox(layerId: string): TextLayout | null;
  /** Fulfilled once the page's fonts are there. Never rejects. */
  settled(): Promise<void>;
  /** Calls when every layout must be read again. Returns what unsubscribes. */
  subscribe(listener: () => void): () => void;
  release(): void;
}
