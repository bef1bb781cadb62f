import type { Point } from './geometry';

const SNAP_ANGLES = [0, 90, -90, 180, -180];
const SNAP_DEGREES = 5;

/** The angle in degrees, clockwise from the x axis. */
export function pointerAngle(point: Point, centre: Point): number {
  return (Math.atan2(point.y - centre.y, point.x - centre.x) * 180) / Math.PI;
}

/**
 * The rotation after the pointer has moved from one angle to another, more than -180 and at most 180. It snaps to right
 * angles.
 */
export function rotationStep(startRotation: number, startAngle: number, angle: number): number {
  const whole = (startRotation + angle - startAngle) % 360;
  const rotation = whole > 180 ? whole - 360 : whole <= -180 ? whole + 360 : whole;
  return SNAP_ANGLES.find((upright) => Math.abs(rotation - upright) < SNAP_DEGREES) ?? rotation;
}
