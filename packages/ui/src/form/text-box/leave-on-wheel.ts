import type { WheelEvent } from 'react';

/**
 * For the `onWheel` of a number input. If the page is scrolled over a focused number input, the browser changes its
 * number. So the input loses the focus first.
 */
export function leaveOnWheel({ currentTarget: box }: WheelEvent<HTMLInputElement>): void {
  if (box.type === 'number') box.blur();
}
