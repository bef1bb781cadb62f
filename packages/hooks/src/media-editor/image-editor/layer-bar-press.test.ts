import { expect, test } from 'vitest';
import { takeHandlePress } from './layer-bar-press';

test.each([
  ['a number box of a toolbar', false, true],
  ['the box that a text is typed in', true, false],
])('pressing a handle removes the focus from %s: %s', (_, isTextBox, isBlurred) => {
  const done: string[] = [];
  const focused = { closest: () => (isTextBox ? {} : null), blur: () => done.push('blur') };
  const press = {
    stopPropagation: () => void done.push('stop'),
    preventDefault: () => void done.push('prevent'),
  };
  takeHandlePress(press, { activeElement: focused as unknown as Element });
  expect(done).toEqual(['stop', 'prevent', ...(isBlurred ? ['blur'] : [])]);
});
