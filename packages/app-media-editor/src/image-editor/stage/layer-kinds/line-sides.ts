import type { DrawingLine } from '@velmora/core/media-editor/image-editor/layer';
import { joined, EMPTY_AREA, type Sides, sidesOfPoints } from '@velmora/core/media-editor/image-editor/sides';

const knownSides = new WeakMap<DrawingLine, Sides>();

/** Returns the area in which the lines can draw or erase. */
export function sidesOfLines(lines: readonly DrawingLine[]): Sides {
  return lines.reduce((sides, line) => {
    const known = knownSides.get(line) ?? sidesOfPoints(line.points, reachOf(line));
    knownSides.set(line, known);
    return joined(sides, known);
  }, EMPTY_AREA);
}

/** Returns how far from its points a line can draw. Its soft edges need one more pixel. */
export function reachOf({ width }: Pick<DrawingLine, 'width'>): number {
  return width / 2 + 1;
}
