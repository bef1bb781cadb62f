import type { WheelEvent } from 'react';

/** A page that is scrolled over a number box would count the number in it up or down. The box gives up the focus first. */
export function leaveOnWheel({ currentTarget: box }: WheelEvent<HTMLInputElement>): void {
  if (box.type === 'number') box.blur();
}
