/** A place on the canvas, or its offset. One unit is one pixel of the canvas at its own size; y grows downwards. */
export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** `x` and `y` are its top left corner. */
export interface Box extends Point, Size {}

/** An upright box by its sides and its middle. */
export interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
  centerX: number;
  centerY: number;
}

export type Axis = 'x' | 'y';

export type Corner = 'nw' | 'ne' | 'sw' | 'se';
export type Edge = 'n' | 'e' | 's' | 'w';

/** A name holds the letter of each side that the handle moves. */
export type Handle = Corner | Edge;
