/*
 * Drives one pointer session with events dispatched on the window and compares the log of its
 * callbacks. `point` empties the log when it returns it, so each expectation covers only what was
 * logged since the last one.
 */
import { expect, test } from 'vitest';
import { createPointerSession } from './pointer-session';

const HELD = { pointerId: 7, buttons: 1 };

test('only one drag runs at a time, and each ends once', () => {
  const session = createPointerSession();
  const calls: string[] = [];
  const track = (name: string) =>
    session.track(
      () => calls.push(`${name} moves`),
      (event) => calls.push(`${name} ends by ${event?.type ?? 'another'}`),
      HELD,
    );
  const point = (...types: string[]) => {
    for (const type of types) window.dispatchEvent(new PointerEvent(type, HELD));
    return calls.splice(0);
  };

  track('layer');
  // The cancel aborts the drag's listeners, so the move and the release after it log nothing.
  expect(point('pointermove', 'pointercancel', 'pointermove', 'pointerup')).toEqual([
    'layer moves',
    'layer ends by pointercancel',
  ]);
  track('stroke');
  track('handle');
  expect(point('pointermove', 'pointerup')).toEqual([
    'stroke ends by another',
    'handle moves',
    'handle ends by pointerup',
  ]);
  track('bar');
  // Pointer 8 is not the one that pressed, so its release must leave the drag of pointer 7
  // running.
  window.dispatchEvent(new PointerEvent('pointerup', { ...HELD, pointerId: 8 }));
  expect(point('pointermove')).toEqual(['bar moves']);
  // The browser has not reported the release, so only the next move shows that no button is pressed.
  window.dispatchEvent(new PointerEvent('pointermove', { ...HELD, buttons: 0 }));
  expect(point('pointermove')).toEqual(['bar ends by pointermove']);

  track('canvas');
  // The second stop finds the signal already aborted, so the end is logged once.
  session.stop();
  session.stop();
  expect(point('pointermove', 'pointerup')).toEqual(['canvas ends by another']);
});
