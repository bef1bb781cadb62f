import type { WheelEvent } from 'react';

/**
 * For the `onWheel` of a number input. If the page is scrolled over a focused number input, the browser changes its
 * number, unless the input is read-only at that moment. It keeps the focus, so that the person can go on typing.
 */
export function keepOnWheel({ currentTarget: box }: WheelEvent<HTMLInputElement>): void {
  if (box.type !== 'number' || box.readOnly) return;
  box.readOnly = true;
  requestAnimationFrame(() => {
    box.readOnly = false;
  });
}
