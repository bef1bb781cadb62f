import { useMemo, useSyncExternalStore } from 'react';

export interface ToolbarRoom {
  /** True if the toolbar is horizontal in its corner of the canvas, false if it is vertical. */
  across: boolean;
  /** Whether there is enough room for the toolbar at all. */
  fits: boolean;
}

const MARGIN = 16;
const FIRST: ToolbarRoom = { across: true, fits: true };

/** Returns how a toolbar fits into the canvas, which is its parent element. */
export function roomOf(bar: HTMLElement | null) {
  const canvas = bar?.parentElement;
  let size = { length: 0, breadth: 0 };
  let held: ToolbarRoom | null = null;

  const measure = (): ToolbarRoom => {
    if (!bar || !canvas) return FIRST;
    const { offsetWidth: width, offsetHeight: height } = bar;
    // A hidden toolbar has no size, so the last one is used to decide when there is room for it again.
    if (width > 0) size = { length: Math.max(width, height), breadth: Math.min(width, height) };
    const hasRoomFor = (across: number, upright: number) =>
      canvas.clientWidth >= across + 2 * MARGIN && canvas.clientHeight >= upright + 2 * MARGIN;
    const across = hasRoomFor(size.length, size.breadth);
    return { across, fits: across || hasRoomFor(size.breadth, size.length) };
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

/** This measures only when the size of the toolbar or the canvas changes, and not at each render. */
export function useToolbarRoom(bar: HTMLElement | null): ToolbarRoom {
  const room = useMemo(() => roomOf(bar), [bar]);
  return useSyncExternalStore(room.subscribe, room.room);
}
