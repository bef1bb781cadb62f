/*
 * Drives the pointer kind with synthetic presses and a media query that matches, so it starts as
 * touch.
 */
import { expect, test } from 'vitest';
import { createPointerKind } from './pointer-kind';

test('fingers and mice are only distinguished while there are listeners, which are only called for changes', () => {
  const kind = createPointerKind({ document, matchMedia: () => ({ matches: true }) });
  const press = (pointerType: string) =>
    document.body.dispatchEvent(new PointerEvent('pointerdown', { pointerType, bubbles: true }));
  const heard: boolean[] = [];
  press('mouse');
  expect(kind.isTouch()).toBe(true);

  const stop = kind.onChange((touch) => {
    heard.push(touch);
    stop();
  });
  const stopOther = kind.onChange((touch) => heard.push(touch));
  press('mouse');
  press('mouse');
  press('pen');
  // The first mouse press reaches both listeners, the second changes nothing, and the pen reaches
  // only the one that has not unsubscribed itself.
  expect(heard).toEqual([false, false, true]);
  stop();
  stopOther();
  press('mouse');
  expect(kind.isTouch()).toBe(true);
});
