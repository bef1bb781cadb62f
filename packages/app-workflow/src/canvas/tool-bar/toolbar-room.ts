import { useMemo, useSyncExternalStore } from 'react';

export interface ToolbarRoom {
  /** The bar lies across its corner of the canvas. Otherwise it stands upright in it. */
  across: boolean;
  /** The canvas has room for the bar at all. */
  fits: boolean;
}

const MARGIN = 16;
const FIRST: ToolbarRoom = { across: true, fits: true };

/** Where a bar fits into its canvas, the element around it. */
export function roomOf(bar: HTMLElement | null) {
  const canvas = bar?.parentElement;
  let size = { length: 0, breadth: 0 };
  let held: ToolbarRoom | null = null;

  const measure = (): ToolbarRoom => {
    if (!bar || !canvas) return FIRST;
    const { offsetWidth: width, offsetHeight: height } = bar;
    // A hidden bar has no size, and comes back when the canvas holds the size that it had.
    if (width > 0) size = { length: Math.max(width, height), breadth: Math.min(width, height) };
    const holds = (across: number, upright: number) =>
      canvas.clientWidth >= across + 2 * MARGIN && canvas.clientHeight >= upright + 2 * MARGIN;
    const across = holds(size.length, size.breadth);
    return { across, fits: across || holds(size.breadth, size.length) };
  };

  return {
    room: (): ToolbarRoom => (held ??= measure()),
    subscribe(onChange: () => void): () => void {
      if (!bar || !canvas) return () => {};
      const observer = new ResizeObserver(() => {
        const now = measure();
        if (held && held.across === now.across && held.fits === now.fits) return;
        held = now;
        onChange();
      });
      observer.observe(bar);
      observer.observe(canvas);
      return () => observer.disconnect();
    },
  };
}

/** Measures only when the bar or the canvas changes its size, and not when the bar is drawn again. */
export function useToolbarRoom(bar: HTMLElement | null): ToolbarRoom {
  const room = useMemo(() => roomOf(bar), [bar]);
  return useSyncExternalStore(room.subscribe, room.room);
}
