import type { Box, Size } from './geometry';

/** The kinds of layer that this build can draw and change. */
export type LayerType = 'IMAGE' | 'TEXT' | 'DRAWING';

export interface LayerFields {
  id: string;
  /**
   * The top left corner of the layer's own box, before its scale and turn. Of a drawing: the offset of its lines.
   */
  x: number;
  y: number;
  /** Degrees, clockwise on the screen, about the middle of the box. */
  rotation: number;
  /** One factor for both sides, about the middle of the box. */
  scale: number;
  isVisible: boolean;
  /** From 0 to 1. */
  opacity: number;
  isLocked: boolean;
}

/** What a new layer of any kind starts with. */
export const NEW_LAYER = { rotation: 0, scale: 1, isVisible: true, opacity: 1, isLocked: false };

export type BorderStyle = 'none' | 'solid' | 'dashed' | 'dotted';

/** What a picture shows, which a smart fill replaces. */
export interface PictureSource {
  /** Always an address, never the picture itself as text. */
  src: string;
  /** The whole picture that a cut layer was cut from. */
  originalSrc?: string;
  /** The size of the whole picture in the layer's own units. */
  originalWidth?: number;
  originalHeight?: number;
  /** The part that shows, measured against `originalWidth` by `originalHeight`. */
  cropRect?: Box;
}

export interface ImageLayer extends LayerFields, PictureSource, Size {
  type: 'IMAGE';
  /** What the layer showed before its last smart fill. */
  preFill?: PictureSource;
  borderWidth?: number;
  borderStyle?: BorderStyle;
  borderColor?: string;
  borderRadius?: number;
}

export type TextAlign = 'left' | 'center' | 'right';

export interface TextLayer extends LayerFields {
  type: 'TEXT';
  /** Of a stored layer, only what `safeTextHtml` makes of it. */
  content: string;
  /** The words as they were stored, if `content` left some of that out. A save keeps them until `content` changes. */
  stored?: { content: string; shown: string };
  textAlign: TextAlign;
  /** The looks of words that set none. */
  defaultFontSize: number;
  defaultFontFamily: string;
  defaultColor: string;
}

export interface DrawingLine {
  /** x and y in turn, in the drawing's own coordinates. */
  points: readonly number[];
  width: number;
  colour: string;
  /** Rubs out the lines before it in the same drawing, and nothing of the layers below. */
  isEraser: boolean;
}

export interface DrawingLayer extends LayerFields {
  type: 'DRAWING';
  /** The first is drawn lowest. */
  lines: readonly DrawingLine[];
  /** The box of what the drawing shows, in its own coordinates. Absent while it shows nothing; never stored. */
  contentBounds?: Box;
}

/** A layer that this build cannot read, such as one of a later kind. It is not drawn, and saved as it came. */
export interface UnknownLayer extends LayerFields {
  type: 'UNKNOWN';
  stored: StoredLayer;
}

export type Layer = ImageLayer | TextLayer | DrawingLayer | UnknownLayer;

/** Fields to write over those of a layer. */
export type LayerChanges = Partial<
  Omit<ImageLayer, 'id' | 'type'> & Omit<TextLayer, 'id' | 'type'> & Omit<DrawingLayer, 'id' | 'type'>
>;

/** A layer as a design keeps it. Only `layerOfStored` reads more of it. */
export interface StoredLayer {
  id: string;
  type: string;
}

/** The canvas of a design, as the site, the draft on the device and the undo history keep it. */
export interface EditorData {
  canvas: Size;
  /** The lowest first. */
  layers: readonly StoredLayer[];
}

export type ToolMode =
  /** Layers are picked and dragged. */
  | 'SELECT'
  /** The canvas toolbar and the handles of the canvas. */
  | 'CANVAS'
  | 'IMAGE'
  /** The pen: a press draws into the picked drawing. */
  | 'DRAWING'
  /** A drawing is picked without the pen. */
  | 'DRAWING_SELECT'
  /** A text is picked, but not typed in. */
  | 'TEXT_SELECT'
  | 'TEXT_EDIT';

/** The size of the box that the words of a text layer take, which only a page can measure. Null when it can't. */
export type TextBoxOf = (layerId: string) => Size | null;

/** The same for any words, also those of a layer record that the editor does not hold. */
export type WordsBoxOf = (layer: TextLayer) => Size | null;

export interface SnapGuide {
  position: number;
  /** On an edge or the middle of the canvas, or on another layer. */
  type: 'canvas' | 'layer';
}
