/** A list with more options than this draws only the visible rows. */
const DRAWN_WHOLE = 100;

/** Pass the number of all options, so that a search does not change how the list is drawn. */
export function isVirtualList(optionCount: number): boolean {
  return optionCount > DRAWN_WHOLE;
}

/** The rows to draw, without `end` itself. `overscan` more rows on each side avoid gaps while scrolling quickly. */
export function visibleRowRange(
  scrollTop: number,
  viewHeight: number,
  rowHeight: number,
  rowCount: number,
  overscan: number,
): { start: number; end: number } {
  return {
    start: Math.max(0, Math.floor(scrollTop / rowHeight) - overscan),
    end: Math.min(rowCount, Math.ceil((scrollTop + viewHeight) / rowHeight) + overscan),
  };
}

/** The nearest scroll position at which the row is visible. */
export function scrollTopShowing(
  row: number,
  rowHeight: number,
  scrollTop: number,
  viewHeight: number,
): number {
  const top = row * rowHeight;
  const bottom = top + rowHeight;
  if (top < scrollTop) return top;
  if (bottom > scrollTop + viewHeight) return bottom - viewHeight;
  return scrollTop;
}
