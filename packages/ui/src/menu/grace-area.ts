import type { Point } from './menu-reference';
import type { Polygon } from './way-in';

/**
 * Moves the point where the pointer left the row a little back, so that it lies inside the area even if the pointer
 * left straight to the side.
 */
const BLEED_PX = 5;

/** What the pointer may cross from where it left a row to the submenu box beside that row. */
export function graceArea(left: Point, box: HTMLElement): Polygon {
  const { left: boxLeft, right: boxRight, top, bottom } = box.getBoundingClientRect();
  const isOnTheLeft = box.dataset.side === 'left';
  const near = isOnTheLeft ? boxRight : boxLeft;
  const far = isOnTheLeft ? boxLeft : boxRight;
  return [
    { x: left.x + (isOnTheLeft ? BLEED_PX : -BLEED_PX), y: left.y },
    { x: near, y: top },
    { x: far, y: top },
    { x: far, y: bottom },
    { x: near, y: bottom },
  ];
}
