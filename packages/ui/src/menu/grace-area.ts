import type { Point } from './menu-reference';
import type { Polygon } from './crossing-area';

/**
 * The point where the pointer left the item is moved back by this distance, so that it is inside of the area even if
 * the pointer left to the side.
 */
const BLEED_PX = 5;

/** Returns the area that the pointer may cross between the point where it left an item and the submenu beside it. */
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
