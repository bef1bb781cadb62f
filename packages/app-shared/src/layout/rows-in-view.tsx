import { isVirtualList, visibleRowRange } from '@velmora/core/form/long-list';
import { useLayoutEffect, useRef, useState, type FocusEvent, type ReactNode } from 'react';

/** The height of a list row, `h-8`. */
export const ROW_REM = 2;
/** The number of rows that are rendered above and below the window. They cover a larger distance than `NEAR`. */
const OVERSCAN = 16;
const NEAR = '240px 0px';

export interface RowsInViewProps<Row> {
  rows: readonly Row[];
  /** Must return an `li` with a key and the class `h-8`. */
  children: (row: Row) => ReactNode;
}

/**
 * A list of which only the rows near the window are rendered. Empty elements replace the others:
 *
 *     [ empty ][ rows [ the window ] rows ][ empty ]
 *
 * The rows are chosen again whenever an empty element comes near the window. So the list need not know which element
 * scrolls it, and this also works if something above it is folded.
 */
export function RowsInView<Row>({ rows, children }: RowsInViewProps<Row>) {
  const list = useRef<HTMLUListElement>(null);
  const [range, setRange] = useState({ start: 0, end: 0 });
  const count = rows.length;
  const isLong = isVirtualList(count);
  const end = isLong ? Math.min(Math.max(range.end, 0), count) : count;
  const start = isLong ? Math.min(range.start, end) : 0;

  useLayoutEffect(() => {
    const box = list.current;
    if (!isLong || !box) return;
    const measure = () => {
      const { top, height } = box.getBoundingClientRect();
      if (height === 0) return;
      const next = visibleRowRange(-top, window.innerHeight, height / count, count, OVERSCAN);
      setRange((now) => (now.start === next.start && now.end === next.end ? now : next));
    };
    if (start === end) measure();
    // A new observer reports at once, so that a scroll faster than the last render is not missed.
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && measure(),
      { scrollMargin: NEAR },
    );
    for (const room of box.querySelectorAll(':scope > [data-room]')) observer.observe(room);
    return () => observer.disconnect();
  }, [isLong, count, start, end]);

  // The observer reports a frame later. On a busy computer, a held Tab would by then have passed the last rendered row.
  function drawAroundFocus({ target, currentTarget }: FocusEvent<HTMLUListElement>): void {
    const { top, height } = currentTarget.getBoundingClientRect();
    const index = Math.floor((target.getBoundingClientRect().top - top) / (height / count));
    if (index > start + 1 && index < end - 2) return;
    setRange({ start: Math.max(0, Math.min(start, index - OVERSCAN)), end: Math.max(end, index + OVERSCAN) });
  }

  return (
    <ul ref={list} onFocus={isLong ? drawAroundFocus : undefined}>
      {start > 0 && <EmptySpace rows={start} />}
      {rows.slice(start, end).map(children)}
      {end < count && <EmptySpace rows={count - end} />}
    </ul>
  );
}

/** The browser must not anchor the scroll position to an element whose height changes while the list scrolls. */
function EmptySpace({ rows }: { rows: number }) {
  return <li aria-hidden data-room style={{ height: `${rows * ROW_REM}rem`, overflowAnchor: 'none' }} />;
}
