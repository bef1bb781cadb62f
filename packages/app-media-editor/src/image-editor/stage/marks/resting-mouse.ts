import type { ScenePart } from '../scene-parts';

/**
 * Updates the cursor and the circle of the pen when something changes under a mouse that does not move: a handle
 * appears, a layer is deleted by a key, or the page scrolls. The canvas library only looks for the node under the mouse
 * when it moves, so a move to the same position is simulated.
 */
export const createRestingMouse: ScenePart = ({ stage, store, geometry }) => {
  const { content } = stage;
  const listening = new AbortController();
  const { signal } = listening;
  let resting: PointerEvent | null = null;
  let frame: number | null = null;

  const simulateMove = () => {
    frame = null;
    if (!resting) return;
    content.dispatchEvent(new PointerEvent('pointermove', resting));
    content.dispatchEvent(new MouseEvent('mousemove', resting));
  };
  // This runs one frame after the change was drawn. While a button is held, the cursor is that of the drag.
  const simulateMoveSoon = () => {
    if (resting?.buttons === 0)
      frame ??= requestAnimationFrame(() => (frame = requestAnimationFrame(simulateMove)));
  };
  const handle = (event: PointerEvent) => {
    // After a touch there is no pointer on the screen.
    if (event.isTrusted && event.pointerType === 'mouse') resting = event;
  };
  for (const type of ['pointermove', 'pointerdown', 'pointerup'] as const) {
    content.addEventListener(type, handle, { signal });
  }
  content.addEventListener('pointerup', simulateMoveSoon, { signal });
  content.addEventListener('pointerleave', () => void (resting = null), { signal });
  const stops = [store.subscribe(simulateMoveSoon), geometry.subscribe(simulateMoveSoon)];
  return {
    stop() {
      for (const stop of stops) stop();
      listening.abort();
      if (frame !== null) cancelAnimationFrame(frame);
    },
  };
};
