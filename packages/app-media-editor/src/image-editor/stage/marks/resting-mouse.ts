import type { ScenePart } from '../scene-parts';

/**
 * Lets the cursor and the brush ring follow what changes under a mouse that rests: a handle that appears, a layer that a
 * key removes, a scroll. The canvas library looks for the node under the mouse only when the mouse moves, so it is told
 * of a move to the same place.
 */
export const createRestingMouse: ScenePart = ({ stage, store, geometry }) => {
  const { content } = stage;
  const listening = new AbortController();
  const { signal } = listening;
  let resting: PointerEvent | null = null;
  let frame: number | null = null;

  const look = () => {
    frame = null;
    if (!resting) return;
    content.dispatchEvent(new PointerEvent('pointermove', resting));
    content.dispatchEvent(new MouseEvent('mousemove', resting));
  };
  // In the frame after the one in which the change is drawn. While a button is held, the cursor is that of the drag.
  const lookSoon = () => {
    if (resting?.buttons === 0) frame ??= requestAnimationFrame(() => (frame = requestAnimationFrame(look)));
  };
  const hear = (event: PointerEvent) => {
    // A finger that has gone rests nowhere.
    if (event.isTrusted && event.pointerType === 'mouse') resting = event;
  };
  for (const type of ['pointermove', 'pointerdown', 'pointerup'] as const) {
    content.addEventListener(type, hear, { signal });
  }
  content.addEventListener('pointerup', lookSoon, { signal });
  content.addEventListener('pointerleave', () => void (resting = null), { signal });
  const stops = [store.subscribe(lookSoon), geometry.subscribe(lookSoon)];
  return {
    stop() {
      for (const stop of stops) stop();
      listening.abort();
      if (frame !== null) cancelAnimationFrame(frame);
    },
  };
};
