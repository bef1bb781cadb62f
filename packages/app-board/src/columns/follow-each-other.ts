/**
 * Keeps a row that scrolls across and the scrollbar under it at the same place, and the scrollbar as wide as the row.
 * Returns the stop.
 */
export function followEachOther(row: HTMLElement, bar: HTMLElement): () => void {
  // Each set causes a scroll of its own, which then finds no difference.
  const follow = (follower: HTMLElement, leader: HTMLElement) => () => {
    if (follower.scrollLeft !== leader.scrollLeft) follower.scrollLeft = leader.scrollLeft;
  };
  const [moveBar, moveRow] = [follow(bar, row), follow(row, bar)];
  const measure = () => {
    bar.style.setProperty('--columns-width', `${row.scrollWidth}px`);
    bar.dataset.overflows = String(row.scrollWidth > row.clientWidth + 1);
    moveBar();
  };

  row.addEventListener('scroll', moveBar, { passive: true });
  bar.addEventListener('scroll', moveRow, { passive: true });
  const sizes = new ResizeObserver(measure);
  sizes.observe(row);
  const columns = new MutationObserver(measure);
  columns.observe(row, { childList: true });
  measure();
  return () => {
    row.removeEventListener('scroll', moveBar);
    bar.removeEventListener('scroll', moveRow);
    sizes.disconnect();
    columns.disconnect();
  };
}
