/*
 * Checks that pressing a handle stops and prevents the event first, and that the focused element
 * is then blurred unless it lies in editable text.
 */
import { expect, test } from 'vitest';
import { takeHandlePress } from './layer-bar-press';

test.each([
  ['a number input of a toolbar', true],
  ['the text that is being typed', false],
])('pressing a handle removes the focus from %s: %s', (_, isBlurred) => {
  const done: string[] = [];
  // A `closest` that finds nothing stands for a focus outside editable text.
  const focused = { closest: () => (isBlurred ? null : {}), blur: () => done.push('blur') };
  const press = {
    stopPropagation: () => void done.push('stop'),
    preventDefault: () => void done.push('prevent'),
  };
  takeHandlePress(press, { activeElement: focused as unknown as Element });
  expect(done).toEqual(['stop', 'prevent', ...(isBlurred ? ['blur'] : [])]);
});
