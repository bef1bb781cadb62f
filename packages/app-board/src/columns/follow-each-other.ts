/**
 * Keeps a horizontally scrolling row and the scroll bar below it at the same position, and gives the scroll bar the
 * width of the row. Returns the function that stops this.
 */
export function followEachOther(row: HTMLElement, bar: HTMLElement): () => void {
  // Each change causes another scroll event, which then finds no difference.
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
