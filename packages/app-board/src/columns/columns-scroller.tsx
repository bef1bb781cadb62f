import { useLayoutEffect, useRef, type ReactNode } from 'react';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { cn } from '@velmora/core/look/cn';
import { COLUMNS_CLASS } from './column-looks';

/**
 * Columns side by side, up to the page's edge. Their scroll bar is always visible at the bottom of the page, however
 * tall the columns are.
 */
export function ColumnsScroller({ children }: { children: ReactNode }) {
  const row = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => followEachOther(row.current!, bar.current!), []);
  return (
    <>
      <div
        ref={row}
        data-test="group-columns"
        className={cn(COLUMNS_CLASS, '-mr-4 shrink-0 grow items-stretch pr-4 [scrollbar-width:none]')}
      >
        {children}
      </div>
      <div
        ref={bar}
        data-test="group-columns-scrollbar"
        data-overflows="false"
        className={cn(
          APP_MAIN_BACKGROUND,
          'sticky -bottom-6 z-10 -mr-4 shrink-0 overflow-x-auto data-[overflows=false]:hidden',
        )}
      >
        <div className="h-px w-(--columns-width)" />
      </div>
    </>
  );
}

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
