import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

/** The widths vary, so that several bars look like lines of text. */
const BAR_WIDTHS = ['75%', '50%', '83.333%', '33.333%', '66.667%', '40%'];

/** The placeholder for one line of text. */
export function SkeletonBar({ at, className }: { at: number; className?: string }) {
  return (
    <div
      data-test="skeleton-bar"
      style={{ width: BAR_WIDTHS[at % BAR_WIDTHS.length] }}
      className={cn('h-3 animate-pulse rounded-full bg-surface-press', className)}
    />
  );
}

/** The placeholder for rows or fields that are still being read. */
export function Skeleton({ rows = 1, className, ...rest }: ComponentProps<'div'> & { rows?: number }) {
  return (
    <div {...rest} className={cn('animate-pulse space-y-4', className)}>
      {Array.from({ length: rows }, (_, row) => (
        <div key={row} className="h-8 rounded-md bg-surface-press" />
      ))}
    </div>
  );
}
