import { type Axis, lengthOn, type Point, type Size } from './geometry';

/** The positions to which something can snap, on each axis. */
export interface SnapTargets {
  x: readonly number[];
  y: readonly number[];
}

/** A box that is scaled from a fixed corner. */
export interface ScaledBox {
  anchor: Point;
  /** The direction towards the moving corner: -1 or 1 on each axis. */
  sign: Point;
  /** At scale 1. */
  size: Size;
  /** The part of each side that is not scaled. */
  fixed?: Size;
}

export interface ScaleSnap {
  scale: number;
  target: number;
  axis: Axis;
}

/** The scale at which a moving side reaches the nearest target, if that is less than `distance` away. */
export function scaleSnapOf(
  scale: number,
  box: ScaledBox,
  targets: SnapTargets,
  minSide: number,
  distance: number,
): ScaleSnap | null {
  let nearest: ScaleSnap | null = null;
  let nearestDistance = distance;
  for (const axis of ['x', 'y'] as const) {
    const fixed = box.fixed?.[lengthOn[axis]] ?? 0;
    const grown = box.size[lengthOn[axis]] - fixed;
    if (grown <= 0) continue;
    for (const target of targets[axis]) {
      const side = box.sign[axis] * (target - box.anchor[axis]);
      if (side <= minSide) continue;
      const snapped = (side - fixed) / grown;
      const away = Math.abs(snapped - scale) * grown;
      if (away >= nearestDistance) continue;
      nearest = { scale: snapped, target, axis };
      nearestDistance = away;
    }
  }
  return nearest;
}
