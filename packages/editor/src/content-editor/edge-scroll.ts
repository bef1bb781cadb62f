import { edgesOf } from './scroll-panes';

const EDGE_BAND = 40;
const FULL_SPEED = 18;

/** While blocks are dragged, scrolling is slower than while they are being selected, so that the person can aim. */
export const BLOCK_DRAG_SPEED = 6;

export interface EdgeScrollOptions {
  /** The maximum speed, in pixels per frame. */
  max?: number;
  /** Called after each frame in which something was scrolled. */
  onStep?(): void;
}

/** Scrolls an element while a drag is near its top or bottom edge, even if the pointer does not move. */
export function edgeScroll({ max = FULL_SPEED, onStep }: EdgeScrollOptions = {}) {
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
    /** Sets the pointer's height in viewport pixels. */
    pointAt(y: number): void {
      pointerY = y;
    },
    /** Starts scrolling, or changes the scrolled element. Does nothing without one. */
    start(next: Element | null): void {
      pane = next ?? pane;
      askForFrame();
    },
    stop(): void {
      if (frame !== null) cancelAnimationFrame(frame);
      pane = frame = null;
    },
  };
}

/**
 * Returns how far to scroll in one frame, negative for upwards. The nearer the pointer is to the edge, the faster.
 */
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
