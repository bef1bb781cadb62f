/** A position on the canvas, or an offset. One unit is one pixel of the canvas at 100%, and y increases downwards. */
export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** `x` and `y` are the top left corner. */
export interface Box extends Point, Size {}

/** A box without rotation, given by its sides and its centre. */
export interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
  centerX: number;
  centerY: number;
}

export type Axis = 'x' | 'y';

export const CORNERS = ['nw', 'ne', 'sw', 'se'] as const;
export const EDGES = ['n', 'e', 's', 'w'] as const;
export type Corner = (typeof CORNERS)[number];
export type Edge = (typeof EDGES)[number];

/** The letters in the name are the sides that the handle moves. */
export type Handle = Corner | Edge;

export function isCorner(handle: Handle): handle is Corner {
  return handle.length === 2;
}

/**
 * The direction in which a handle moves on each axis: 1 to the right or down, -1 to the left or up, 0 if it does not
 * move.
 */
export function handleSigns(handle: Handle): Point {
  const sign = (far: string, near: string) => (handle.includes(far) ? 1 : handle.includes(near) ? -1 : 0);
  return { x: sign('e', 'w'), y: sign('s', 'n') };
}

export const lengthOn = { x: 'width', y: 'height' } as const;

export function middleOf(box: Box): Point {
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

export function distanceBetween(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}

/** Rounded to whole canvas units. */
export function drawnSize({ width, height }: Size, scale: number): Size {
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

/** A positive angle rotates clockwise on the screen. */
export function turnedPoint(point: Point, centre: Point, degrees: number): Point {
  if (degrees === 0) return point;
  const angle = (degrees * Math.PI) / 180;
  const dx = point.x - centre.x;
  const dy = point.y - centre.y;
  return {
    x: centre.x + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: centre.y + dx * Math.sin(angle) + dy * Math.cos(angle),
  };
}

/** The box without rotation around a box that is scaled and rotated around its centre. */
export function turnedBox(box: Box, scale: number, rotation: number): Bounds {
  const middle = middleOf(box);
  const halfWidth = (box.width * scale) / 2;
  const halfHeight = (box.height * scale) / 2;
  const corners = [-1, 1].flatMap((alongX) =>
    [-1, 1].map((alongY) =>
      turnedPoint({ x: middle.x + alongX * halfWidth, y: middle.y + alongY * halfHeight }, middle, rotation),
    ),
  );
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  return {
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
    centerX: middle.x,
    centerY: middle.y,
  };
}

export function clamp(least: number, value: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}
