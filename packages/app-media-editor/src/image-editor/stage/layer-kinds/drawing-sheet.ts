import type { Box, Point, Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import {
  isEmptyArea,
  isInside,
  joined,
  sharedPart,
  type Sides,
  sidesOf,
  sidesOfPoints,
} from '@velmora/core/media-editor/image-editor/sides';
import { reachOf, sidesOfLines } from './line-sides';

/** The lines of a drawing as one picture, and its position in the drawing's own coordinates. */
export interface DrawingPicture extends Box {
  canvas: HTMLCanvasElement;
  /** The part of the picture that is used. */
  source: Box;
}

/**
 * Keeps the lines of one drawing on a separate canvas, with one pixel for each unit, so that the eraser affects only
 * this drawing. Only changes are drawn, so that adding a point is as fast after hundreds of lines as at first.
 */
export function createDrawingSheet() {
  let shown: Sheet | null = null;
  /** All lines except for the last. While that one grows, it is drawn again above them. */
  let under: Sheet | null = null;
  let painted: readonly DrawingLine[] = [];
  let paintedSize: Size = { width: 0, height: 0 };

  const startOver = () => {
    shown = null;
    under = null;
    painted = [];
  };

  /**
   * Makes the canvas large enough for the lines, and keeps what is already drawn. `spare` is the additional space
   * outside of the editor's canvas.
   */
  function makeRoom(content: Sides, canvasSize: Size, spare = 0): Sheet {
    const isTooLarge = spare === 0 && shown !== null && !isInside(shown.sides, sidesOf(canvasSize));
    if (shown && isInside(content, shown.sides) && !isTooLarge) return shown;
    // A drawing in which nobody draws needs no room to grow. A design may contain hundreds of them.
    const sides = shown ? roomFor(joined(shown.sides, content), canvasSize, spare) : wholePixelsOf(content);
    const scale = scaleOf(sides);
    if (shown?.scale !== scale) startOver();
    shown = newSheet(sides, scale, shown);
    under &&= newSheet(sides, scale, under);
    // After a reset of the graphics card, its canvases are empty.
    shown.pen.canvas.addEventListener('contextrestored', startOver);
    return shown;
  }

  /** If the editor's canvas is resized, all lines move by the same distance, and other parts of them become visible. */
  function followResize(lines: readonly DrawingLine[], canvasSize: Size): void {
    const shift = shown && offsetBetween(painted, lines);
    if (!shown || !shift) return startOver();
    under = null;
    shown.sides = movedSides(shown.sides, shift);
    const before = movedSides(sidesOf(paintedSize), shift);
    const kept = shown;
    const content = contentOf(lines, canvasSize);
    if (isEmptyArea(content)) return startOver();
    // Additional space is reserved for the next steps, because a new canvas costs more than everything that is drawn on
    // it.
    if (makeRoom(content, canvasSize, GROWTH_STEP).scale !== kept.scale) return startOver();
    const canvasSides = sidesOf(canvasSize);
    const uncovered = [
      { ...canvasSides, right: before.left },
      { ...canvasSides, left: before.right },
      { ...canvasSides, bottom: before.top },
      { ...canvasSides, top: before.bottom },
    ];
    for (const part of uncovered) if (!isEmptyArea(part)) repaint(shown, part, null, lines);
    painted = lines;
  }

  function paint(lines: readonly DrawingLine[], canvasSize: Size): void {
    const isResized = canvasSize.width !== paintedSize.width || canvasSize.height !== paintedSize.height;
    if (isResized) followResize(lines, canvasSize);
    paintedSize = canvasSize;
    if (lines === painted) return;
    const content = contentOf(lines, canvasSize);
    if (isEmptyArea(content)) return startOver();
    shown = makeRoom(content, canvasSize);

    const same = sameLinesOf(painted, lines);
    const isLastOnly = same === lines.length - 1;
    if (isLastOnly && same > 0 && same === painted.length) under = newSheet(shown.sides, shown.scale, shown);
    else if (!isLastOnly || same !== painted.length - 1) under = null;

    const changed =
      (isLastOnly && addedSides(painted.slice(same), lines[same]!)) ||
      sidesOfLines([...painted.slice(same), ...lines.slice(same)]);
    repaint(shown, changed, under, under ? lines.slice(same) : lines);
    painted = lines;
  }

  return {
    /** Returns null if no line is visible on the editor's canvas. */
    pictureOf(lines: readonly DrawingLine[], canvasSize: Size): DrawingPicture | null {
      if (lines !== painted || canvasSize !== paintedSize) paint(lines, canvasSize);
      if (!shown) return null;
      const { pen, sides, scale } = shown;
      const { left, top, right, bottom } = sharedPart(sides, sidesOf(canvasSize));
      const [width, height] = [right - left, bottom - top];
      const source = {
        x: (left - sides.left) * scale,
        y: (top - sides.top) * scale,
        width: width * scale,
        height: height * scale,
      };
      return { canvas: pen.canvas, source, x: left, y: top, width, height };
    },
  };
}

interface Sheet {
  pen: CanvasRenderingContext2D;
  /** The area of the drawing that it covers. */
  sides: Sides;
  /** The number of pixels for each unit. */
  scale: number;
}

/** Returns the largest area in which the lines can be visible. */
function contentOf(lines: readonly DrawingLine[], canvasSize: Size): Sides {
  return sharedPart(sidesOfLines(lines.filter(({ isEraser }) => !isEraser)), sidesOf(canvasSize));
}

function movedSides({ left, top, right, bottom }: Sides, { x, y }: Point): Sides {
  return { left: left + x, top: top + y, right: right + x, bottom: bottom + y };
}

/**
 * Returns by how many whole pixels all lines have moved. Null if the lines are different, or if a moved picture would
 * be blurred.
 */
function offsetBetween(before: readonly DrawingLine[], now: readonly DrawingLine[]): Point | null {
  const [from, to] = [before[0]?.points, now[0]?.points];
  if (!from || !to || before.length !== now.length) return null;
  const shift = [Math.round(to[0]! - from[0]!), Math.round(to[1]! - from[1]!)] as const;
  // Moved points are rounded to two decimals.
  const hasMoved = (value: number, at: number, points: readonly number[]) =>
    Math.abs(points[at]! - value - shift[at % 2]!) < 0.02;
  const isMoved = now.every(
    (line, at) =>
      isDrawnAlike(line, before[at]!) &&
      line.points.length === before[at]!.points.length &&
      before[at]!.points.every((value, index) => hasMoved(value, index, line.points)),
  );
  return isMoved ? { x: shift[0], y: shift[1] } : null;
}

function isDrawnAlike(line: DrawingLine, other: DrawingLine): boolean {
  return line.width === other.width && line.colour === other.colour && line.isEraser === other.isEraser;
}

/** The canvas grows in steps of this size, so that drawing rarely has to wait for a larger one. */
const GROWTH_STEP = 512;

function wholePixelsOf({ left, top, right, bottom }: Sides): Sides {
  return {
    left: Math.floor(left),
    top: Math.floor(top),
    right: Math.ceil(right),
    bottom: Math.ceil(bottom),
  };
}

function roomFor({ left, top, right, bottom }: Sides, { width, height }: Size, spare: number): Sides {
  const below = (side: number) => Math.floor((side - spare) / GROWTH_STEP) * GROWTH_STEP;
  const above = (side: number) => Math.ceil((side + spare) / GROWTH_STEP) * GROWTH_STEP;
  return {
    left: Math.max(below(left), -spare),
    top: Math.max(below(top), -spare),
    right: Math.min(above(right), width + spare),
    bottom: Math.min(above(bottom), height + spare),
  };
}

const MOST_PIXELS = 8000 * 8000;

/** If a drawing is larger than the browser allows, it is stored at a lower resolution. */
function scaleOf({ left, top, right, bottom }: Sides): number {
  return Math.min(1, Math.sqrt(MOST_PIXELS / ((right - left) * (bottom - top))));
}

/** `copied` is its initial content. */
function newSheet(sides: Sides, scale: number, copied: Sheet | null): Sheet {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil((sides.right - sides.left) * scale);
  canvas.height = Math.ceil((sides.bottom - sides.top) * scale);
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('The browser offers no 2D canvas, so no drawing can be shown.');
  if (copied) {
    const { left, top } = copied.sides;
    pen.drawImage(copied.pen.canvas, (left - sides.left) * scale, (top - sides.top) * scale);
  }
  return { pen, sides, scale };
}

/**
 * Returns how many lines are equal, counted from the first. Their values are compared, because undo creates new line
 * objects. The arrays of points stay the same.
 */
function sameLinesOf(before: readonly DrawingLine[], now: readonly DrawingLine[]): number {
  const other = now.findIndex((line, at) => {
    const known = before[at];
    if (known === line) return false;
    return known?.points !== line.points || !isDrawnAlike(known, line);
  });
  return other === -1 ? now.length : other;
}

/** Returns the area that was added to a line since it was drawn. Null if it is a different line. */
function addedSides([before, ...others]: readonly DrawingLine[], now: DrawingLine): Sides | null {
  const isLonger =
    before !== undefined &&
    others.length === 0 &&
    isDrawnAlike(before, now) &&
    before.points.length < now.points.length &&
    before.points.every((value, at) => value === now.points[at]);
  return isLonger ? sidesOfPoints(now.points, reachOf(now), before.points.length - 2) : null;
}

/** Only whole pixels are cleared and drawn, so that no seam is visible around them. */
function repaint(
  { pen, sides, scale }: Sheet,
  changed: Sides,
  under: Sheet | null,
  lines: readonly DrawingLine[],
): void {
  const { left, top, right, bottom } = sharedPart(changed, sides);
  const x = Math.floor((left - sides.left) * scale);
  const y = Math.floor((top - sides.top) * scale);
  const width = Math.ceil((right - sides.left) * scale) - x;
  const height = Math.ceil((bottom - sides.top) * scale) - y;
  if (width <= 0 || height <= 0) return;

  pen.save();
  pen.beginPath();
  pen.rect(x, y, width, height);
  pen.clip();
  pen.clearRect(x, y, width, height);
  if (under) pen.drawImage(under.pen.canvas, x, y, width, height, x, y, width, height);
  pen.setTransform(scale, 0, 0, scale, -sides.left * scale, -sides.top * scale);
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  for (const line of lines) {
    if (!isEmptyArea(sharedPart(sidesOfLines([line]), changed))) strokeNear(pen, line, changed);
  }
  pen.restore();
}

/**
 * Draws the parts of a line within `near` in one operation, because the places where a line crosses itself must not be
 * darker.
 */
function strokeNear(pen: CanvasRenderingContext2D, line: DrawingLine, near: Sides): void {
  const { points: stored, width, colour, isEraser } = line;
  const reach = reachOf(line);
  pen.globalCompositeOperation = isEraser ? 'destination-out' : 'source-over';
  // A canvas ignores an invalid colour, and would keep that of the previous line.
  pen.strokeStyle = '#000000';
  if (!isEraser) pen.strokeStyle = colour;
  pen.lineWidth = width;
  pen.beginPath();
  // A line of one point is a dot, but a canvas does not draw a line without a length.
  const points = stored.length === 2 ? [...stored, stored[0]! + 0.01, stored[1]!] : stored;
  let isGoingOn = false;
  for (let at = 2; at + 1 < points.length; at += 2) {
    const isNear = !isEmptyArea(sharedPart(sidesOfPoints(points, reach, at - 2, at + 2), near));
    if (isNear && !isGoingOn) pen.moveTo(points[at - 2]!, points[at - 1]!);
    if (isNear) pen.lineTo(points[at]!, points[at + 1]!);
    isGoingOn = isNear;
  }
  pen.stroke();
}
