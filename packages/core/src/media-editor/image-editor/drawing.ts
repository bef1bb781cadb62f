import { type Box, middleOf, type Point, type Size, turnedPoint } from './geometry';
import { holdsSameData } from '../../value/holds-same-data';
import { type DrawingLayer, type DrawingLine, NEW_LAYER } from './layer';
import { layerBoxOf, NO_TEXT_BOX } from './layer-box';
import { isEmptyArea, joined, EMPTY_AREA, sharedPart, sidesOf, sidesOfPoints } from './sides';

export const DEFAULT_BRUSH_COLOUR = '#000000';

export interface Pen {
  brushColour: string;
  brushSize: number;
  eraserSize: number;
  isEraser: boolean;
}

export function newDrawingLayer(): DrawingLayer {
  return { id: crypto.randomUUID(), type: 'DRAWING', x: 0, y: 0, ...NEW_LAYER, lines: [] };
}

/** Clicking without moving makes a line with a single point, which is drawn as a dot. */
export function startedStroke(layer: DrawingLayer, { x, y }: Point, pen: Pen): readonly DrawingLine[] {
  const line: DrawingLine = {
    points: [strokeCoordinate(x), strokeCoordinate(y)],
    width: pen.isEraser ? pen.eraserSize : pen.brushSize,
    colour: pen.brushColour,
    isEraser: pen.isEraser,
  };
  return [...layer.lines, line];
}

export function extendedStroke(layer: DrawingLayer, added: readonly Point[]): readonly DrawingLine[] {
  const last = layer.lines.at(-1);
  if (!last) return layer.lines;
  const coordinates = added.flatMap(({ x, y }) => [strokeCoordinate(x), strokeCoordinate(y)]);
  return layer.lines.with(-1, { ...last, points: [...last.points, ...coordinates] });
}

/** Two decimal places are more precise than any screen, and halve the size of a stored drawing. */
export function strokeCoordinate(value: number): number {
  return Math.round(value * 100) / 100;
}

/** The box around all lines, without those of the eraser. It is limited to the canvas if `canvasSize` is given. */
export function drawingContentBounds(
  { lines }: Pick<DrawingLayer, 'lines'>,
  canvasSize?: Size,
): Box | undefined {
  const drawn = lines
    .filter(({ isEraser }) => !isEraser)
    .reduce((sides, { points, width }) => joined(sides, sidesOfPoints(points, width / 2)), EMPTY_AREA);
  const shown = canvasSize ? sharedPart(drawn, sidesOf(canvasSize)) : drawn;
  const { left, top, right, bottom } = shown;
  return !isEmptyArea(shown) ? { x: left, y: top, width: right - left, height: bottom - top } : undefined;
}

/**
 * Calculates the box of the drawing's content again. A drawing is scaled and rotated around the centre of this box, so
 * when the centre changes, the position is corrected to keep the lines in their place. `middle` is the previous centre
 * on the canvas.
 */
export function measuredDrawing(layer: DrawingLayer, canvasSize: Size, middle: Point): DrawingLayer {
  const contentBounds = drawingContentBounds(layer, canvasSize);
  const measured = holdsSameData(contentBounds, layer.contentBounds) ? layer : { ...layer, contentBounds };
  const next = drawnMiddleOf(measured, canvasSize);
  const shift = { x: middle.x - next.x, y: middle.y - next.y };
  if ((shift.x === 0 && shift.y === 0) || (layer.scale === 1 && layer.rotation === 0)) return measured;

  // An empty drawing is rotated around the centre of the canvas, which does not move with the drawing.
  const isBound = contentBounds !== undefined;
  const factor = isBound ? layer.scale : 1 / layer.scale;
  const turned = turnedPoint(shift, { x: 0, y: 0 }, isBound ? layer.rotation : -layer.rotation);
  const sign = isBound ? 1 : -1;
  return {
    ...measured,
    x: layer.x + sign * (shift.x - factor * turned.x),
    y: layer.y + sign * (shift.y - factor * turned.y),
  };
}

/** The point of the canvas around which a drawing is scaled and rotated. */
export function drawnMiddleOf(layer: DrawingLayer, canvasSize: Size): Point {
  const box = layerBoxOf(layer, canvasSize, NO_TEXT_BOX);
  return middleOf(box ?? { x: 0, y: 0, ...canvasSize });
}

/** The drawing after the canvas was resized. Its position and the offset are added to the coordinates of its lines. */
export function movedDrawing(
  layer: DrawingLayer,
  offset: Point,
  startSize: Size,
  canvasSize: Size,
): DrawingLayer {
  const start = drawnMiddleOf(layer, startSize);
  const middle = { x: start.x + offset.x, y: start.y + offset.y };
  const shift = [layer.x + offset.x, layer.y + offset.y] as const;
  if (layer.x === 0 && layer.y === 0 && shift[0] === 0 && shift[1] === 0) {
    return measuredDrawing(layer, canvasSize, middle);
  }
  const lines = layer.lines.map((line) => ({ ...line, points: movedPoints(line.points, shift) }));
  return measuredDrawing({ ...layer, x: 0, y: 0, lines }, canvasSize, middle);
}

function movedPoints(points: readonly number[], shift: readonly [number, number]): number[] {
  return points.map((value, at) => {
    const by = shift[at % 2]!;
    return by === 0 ? value : strokeCoordinate(value + by);
  });
}
