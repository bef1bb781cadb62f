import type { DragEvent } from 'react';

/**
 * Calls `work` when the current drag has ended. The dragged element may be removed by then, but the event is only sent
 * to that element.
 */
export function atDragEnd({ target }: DragEvent, work: () => void): void {
  target.addEventListener('dragend', work, { once: true });
}
