/** A field with more options than this draws only the rows in view. */
const DRAWN_WHOLE = 100;

/** Asked with all options of the field, so that a search never changes how the list is drawn. */
export function isVirtualList(optionCount: number): boolean {
  return optionCount > DRAWN_WHOLE;
}

/** The rows to draw, `end` not included; `overscan` more on each side keep a quick scroll without gaps. */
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

/** The scroll position that shows the row, moved no further than needed. */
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
