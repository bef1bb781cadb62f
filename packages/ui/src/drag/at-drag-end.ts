import type { DragEvent } from 'react';

/**
 * Runs `work` once the drag that starts is over. What is dragged may have left the page by then, and the event
 * reaches that element alone.
 */
export function atDragEnd({ target }: DragEvent, work: () => void): void {
  target.addEventListener('dragend', work, { once: true });
}
