import type { Box, Size } from './geometry';

/** The types of layers that this build can show and edit. */
export type LayerType = 'IMAGE' | 'TEXT' | 'DRAWING';

export interface LayerFields {
  id: string;
  /**
   * The top left corner of the layer's own box, before it is scaled and rotated. For a drawing, the offset of its
   * lines.
   */
  x: number;
  y: number;
  /** In degrees, clockwise around the centre of the box. */
  rotation: number;
  /** The factor for both sides, from the centre of the box. */
  scale: number;
  isVisible: boolean;
  /** From 0 to 1. */
  opacity: number;
  isLocked: boolean;
}

/** The initial values of every new layer. */
export const NEW_LAYER = { rotation: 0, scale: 1, isVisible: true, opacity: 1, isLocked: false };

export type BorderStyle = 'none' | 'solid' | 'dashed' | 'dotted';

/** The picture of a layer and its crop. A smart fill replaces them. */
export interface PictureSource {
  /** Always an address, never a data URL. */
  src: string;
  /** The address of the whole picture, if the layer is cropped. */
  originalSrc?: string;
  /** The size of the whole picture in the layer's own units. */
  originalWidth?: number;
  originalHeight?: number;
  /** The visible part, within `originalWidth` × `originalHeight`. */
  cropRect?: Box;
}

export interface ImageLayer extends LayerFields, PictureSource, Size {
  type: 'IMAGE';
  /** The previous picture, before the last smart fill. */
  preFill?: PictureSource;
  borderWidth?: number;
  borderStyle?: BorderStyle;
  borderColor?: string;
  borderRadius?: number;
}

export type TextAlign = 'left' | 'center' | 'right';

export interface TextLayer extends LayerFields {
  type: 'TEXT';
  /** HTML. For a stored layer, the result of `safeTextHtml`. */
  content: string;
  /** The stored HTML, if `content` lacks parts of it. A save keeps it until `content` is changed. */
  stored?: { content: string; shown: string };
  textAlign: TextAlign;
  /** The style of text that has none of its own. */
  defaultFontSize: number;
  defaultFontFamily: string;
  defaultColor: string;
}

export interface DrawingLine {
  /** The x and y of each point one after the other, in the drawing's own coordinates. */
  points: readonly number[];
  width: number;
  colour: string;
  /** Whether the line erases earlier lines of the same drawing. Other layers are not affected. */
  isEraser: boolean;
}

export interface DrawingLayer extends LayerFields {
  type: 'DRAWING';
  /** The first line is at the bottom. */
  lines: readonly DrawingLine[];
  /**
   * The box around the visible lines, in the drawing's own coordinates. Missing if nothing is visible. Never stored.
   */
  contentBounds?: Box;
}

/** A layer that this build cannot read, such as one of a newer type. It is not shown, but saved unchanged. */
export interface UnknownLayer extends LayerFields {
  type: 'UNKNOWN';
  stored: StoredLayer;
}

export type Layer = ImageLayer | TextLayer | DrawingLayer | UnknownLayer;

/** New values for some fields of a layer. */
export type LayerChanges = Partial<
  Omit<ImageLayer, 'id' | 'type'> & Omit<TextLayer, 'id' | 'type'> & Omit<DrawingLayer, 'id' | 'type'>
>;

/** A layer in a stored design. Only `storageToLayer` reads its other fields. */
export interface StoredLayer {
  id: string;
  type: string;
}

/** The canvas of a design in the form in which the site, the local draft and the undo history store it. */
export interface EditorData {
  canvas: Size;
  /** The bottom layer comes first. */
  layers: readonly StoredLayer[];
}

export type ToolMode =
  /** Layers can be selected and dragged. */
  | 'SELECT'
  /** The canvas can be resized with its toolbar and its handles. */
  | 'CANVAS'
  | 'IMAGE'
  /** The pen is active and draws into the selected drawing. */
  | 'DRAWING'
  /** A drawing is selected, but the pen is not active. */
  | 'DRAWING_SELECT'
  /** A text is selected, but not being edited. */
  | 'TEXT_SELECT'
  | 'TEXT_EDIT';

/** Measures the text of a layer on the page. Null if that is not possible. */
export type TextBoxOf = (layerId: string) => Size | null;

/** Measures the text of a layer that need not be on the canvas. Null if that is not possible. */
export type WordsBoxOf = (layer: TextLayer) => Size | null;

export interface SnapGuide {
  position: number;
  /** Whether it is a line of the canvas (an edge or the centre) or of another layer. */
  type: 'canvas' | 'layer';
}
