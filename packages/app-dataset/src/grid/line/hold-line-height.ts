import type { PointerEvent } from 'react';

/**
 * A cell with several values is taller while it has the focus. A press elsewhere removes the focus, and the lines below
 * would move up before the button is released, so that the click would reach another cell or none. So the line keeps
 * its height until the press has ended.
 */
export function holdLineHeight({ currentTarget: grid }: PointerEvent<HTMLElement>): void {
  const line = document.activeElement?.closest('tr');
  if (!line || !grid.contains(line)) return;
  line.style.height = `${line.offsetHeight}px`;
  const over = new AbortController();
  const release = () => {
    over.abort();
    // The click follows in the same frame.
    requestAnimationFrame(() => line.style.removeProperty('height'));
  };
  for (const end of ['pointerup', 'pointercancel', 'dragstart']) {
    window.addEventListener(end, release, { capture: true, signal: over.signal });
  }
}
