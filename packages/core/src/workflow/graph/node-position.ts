import type { Point } from './canvas-view';
import type { GraphNode } from './workflow-graph';

/** A node written by hand may have no place. It is drawn at the origin, where it can be picked up. */
export function positionOf({ position }: Pick<GraphNode, 'position'>): Point {
  const [x, y] = Array.isArray(position) ? (position as unknown[]) : [];
  return { x: coordinate(x), y: coordinate(y) };
}

const coordinate = (value: unknown) => (Number.isFinite(value) ? (value as number) : 0);
