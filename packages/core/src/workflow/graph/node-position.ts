import type { Point } from './canvas-view';
import type { GraphNode } from './workflow-graph';

/** A node that was written by hand may have no position. It is then shown at the origin. */
export function positionOf({ position }: Pick<GraphNode, 'position'>): Point {
  const [x, y] = Array.isArray(position) ? (position as unknown[]) : [];
  return { x: coordinate(x), y: coordinate(y) };
}

const coordinate = (value: unknown) => (Number.isFinite(value) ? (value as number) : 0);
