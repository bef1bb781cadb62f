import { expect, test } from 'vitest';
import { createPointerSession } from './pointer-session';

test('one drag at a time, and each ends once', () => {
  const session = createPointerSession();
  const heard: string[] = [];
  const track = (name: string) =>
    session.track(
      () => heard.push(`${name} moves`),
      (event) => heard.push(`${name} ends by ${event?.type ?? 'another'}`),
    );
  const point = (...types: string[]) => {
    for (const type of types) window.dispatchEvent(new PointerEvent(type));
    return heard.splice(0);
  };

  track('layer');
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
  track('canvas');
  session.stop();
  session.stop();
  expect(point('pointermove', 'pointerup')).toEqual(['canvas ends by another']);
});
