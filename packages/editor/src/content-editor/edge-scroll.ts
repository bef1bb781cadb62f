import { edgesOf } from './scroll-panes';

const EDGE_BAND = 40;
const FULL_SPEED = 18;

/** Carried blocks scroll the pane more slowly than a Drag Box does, so that the person can aim. */
export const CARRY_SPEED = 6;

export interface EdgeScroll {
  /** Sets the pointer's height in viewport pixels. */
  pointAt(y: number): void;
  /** Starts, or changes the pane while it runs. Does nothing without a pane. */
  start(pane: Element | null): void;
  stop(): void;
}

export interface EdgeScrollOptions {
  /** The full speed, in pixels a frame. */
  max?: number;
  /** Called after every frame that scrolled. */
  onStep?(): void;
}

/** Scrolls a pane while a drag is near its top or bottom edge, also while the pointer holds still. */
export function edgeScroll({ max = FULL_SPEED, onStep }: EdgeScrollOptions = {}): EdgeScroll {
  let pane: Element | null = null;
  let frame: number | null = null;
  let pointerY = 0;

  function step(): void {
    frame = null;
    if (!pane) return;
    const { top, bottom } = edgesOf(pane);
    const distance = autoScrollStep(pointerY, top, bottom, EDGE_BAND, max);
    if (distance !== 0) {
      pane.scrollTop += distance;
      onStep?.();
    }
    askForFrame();
  }

  function askForFrame(): void {
    if (pane) frame ??= requestAnimationFrame(step);
  }

  return {
    pointAt(y) {
      pointerY = y;
    },
    start(next) {
      pane = next ?? pane;
      askForFrame();
    },
    stop() {
      if (frame !== null) cancelAnimationFrame(frame);
      pane = frame = null;
    },
  };
}

/** How far to scroll in one frame, negative upwards: the deeper the pointer is in an edge band, the further. */
export function autoScrollStep(
  pointerY: number,
  top: number,
  bottom: number,
  edge = EDGE_BAND,
  max = FULL_SPEED,
): number {
  if (edge <= 0 || bottom - top <= 2 * edge) return 0;
  const speedAt = (depth: number) => Math.ceil((Math.min(edge, depth) * max) / edge);
  if (pointerY < top + edge) return -speedAt(top + edge - pointerY);
  if (pointerY > bottom - edge) return speedAt(pointerY - (bottom - edge));
  return 0;
}
