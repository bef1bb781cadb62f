import type { DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import { joined, NOWHERE, type Sides, sidesOfPoints } from '@velmora/core/media-editor/image-editor/sides';

const knownSides = new WeakMap<DrawingLine, Sides>();

/** Of everything that the lines can colour or rub out. */
export function sidesOfLines(lines: readonly DrawingLine[]): Sides {
  return lines.reduce((sides, line) => {
    const known = knownSides.get(line) ?? sidesOfPoints(line.points, reachOf(line));
    knownSides.set(line, known);
    return joined(sides, known);
  }, NOWHERE);
}

/** How far a line colours the canvas about its points. Its soft edges reach into one more pixel. */
export function reachOf({ width }: Pick<DrawingLine, 'width'>): number {
  return width / 2 + 1;
}
