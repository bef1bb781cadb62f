/*
 * Answers questions about displays, the pointer and what can be captured. Displays and windows are
 * fetched through functions at each call, so later changes are seen; the pointer is the one value
 * kept here.
 */
import type { Bounds, Display, Point, ShellScreens, Size } from '../desktop-shell';
import type { StandInWindow } from './window';

export interface StandInScreens extends ShellScreens {
  setPointer(point: Point): void;
}

const TASKBAR_HEIGHT = 40;

/** Returns a display of this size with a taskbar at the bottom, as on most computers. */
export function displayOfSize(size: Size): Display {
  // A size of 1280 by 800 gives a work area of 1280 by 760.
  return { id: 1, size, workArea: { x: 0, y: 0, width: size.width, height: size.height - TASKBAR_HEIGHT } };
}

export function createScreens(
  displays: () => readonly Display[],
  windows: () => readonly StandInWindow[],
): StandInScreens {
  let pointer = { x: 0, y: 0 };
  // The first display is the primary one, so the list must not be empty.
  const primary = () => displays()[0]!;
  return {
    pointer: () => pointer,
    setPointer(point) {
      pointer = point;
    },
    displays: () => [...displays()],
    primaryDisplay: primary,
    // On a tie the earlier display stays, so bounds that touch no work area get the primary
    // display.
    displayOf: (bounds) =>
      displays().reduce(
        (best, next) => (overlap(next.workArea, bounds) > overlap(best.workArea, bounds) ? next : best),
        primary(),
      ),
    captureSources: async (types) => [
      ...(types.includes('screen')
        ? displays().map(({ id }) => ({ id: `screen:${id}:0`, name: `螢幕 ${id}`, displayId: String(id) }))
        : []),
      ...(types.includes('window')
        ? windows().map((window) => ({ id: window.captureId(), name: window.title(), displayId: '' }))
        : []),
    ],
    permission: () => 'granted',
  };
}

function overlap(a: Bounds, b: Bounds): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  // Without the limits, two negative lengths such as -10 and -20 would count as an overlap of 200.
  return Math.max(0, width) * Math.max(0, height);
}
