import { cn } from '@velmora/core/look/cn';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { useLayoutEffect, useRef, type ReactNode } from 'react';
import { COLUMNS_CLASS } from './column-looks';
import { followEachOther } from './follow-each-other';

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
