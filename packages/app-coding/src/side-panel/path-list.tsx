import { useLoadMore } from '@velmora/app-shared/layout/use-load-more';
import { cn } from '@velmora/core/look/cn';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { type ReactNode, useState } from 'react';

// The shared parts of the list of changes and the tree of files.

export const PATH_ROW_CLASS =
  'flex h-7 w-full cursor-pointer items-center rounded-md px-1.5 text-left text-xs -outline-offset-2 transition-colors hover:bg-surface-hover';

const ROWS_AT_A_TIME = 100;

/**
 * A list of paths. Its rows have their whole path in `data-tip`. It scrolls by itself, so that the content below it
 * stays reachable.
 */
export function PathList({ className, children }: { className: string; children: ReactNode }) {
  return (
    <TooltipBox options={{ placement: 'left', delay: [400, 0] }}>
      <ul className={cn('-mx-1.5 overflow-y-auto', className)}>{children}</ul>
    </TooltipBox>
  );
}

/** Renders the first rows, and more whenever their end comes into view, because a folder may have thousands. */
export function RowsOnScroll<Row>({ rows, draw }: { rows: readonly Row[]; draw(row: Row): ReactNode }) {
  const [count, setCount] = useState(ROWS_AT_A_TIME);
  const end = useLoadMore({
    // The next rows must be rendered before a scroll or the Tab key needs them.
    rootMargin: '300px 0px',
    onReach: () => setCount(count + ROWS_AT_A_TIME),
    batchKey: count,
  });
  return (
    <>
      {rows.slice(0, count).map((row) => draw(row))}
      {count < rows.length && <li ref={end} aria-hidden className="h-px" />}
    </>
  );
}
