import { cn } from '@velmora/core/look/cn';
import { failureOfRead, wordsForNoRows, type NoneWords, type Read } from '@velmora/core/async/read';
import type { ReactNode } from 'react';
import { StatusText } from '../form/status-text';
import { ReadFailed, type ReadFailedProps } from './read-failed';

/** Most lists are read quickly, so the text appears after a delay and does not flash. */
const LATE_CLASS = 'transition-opacity delay-150 duration-300 starting:opacity-0';

export interface ReadLineProps extends Omit<ReadFailedProps, 'read'> {
  read: Read<readonly unknown[]>;
  /** The message for an empty list. Null if none is needed. */
  none: NoneWords | null;
  /** Shown during the first read: a text, or a placeholder for the rows. */
  reading?: ReactNode;
  /** Shows the line in the middle of its parent. */
  centered?: boolean;
  /** An outline button for an empty list. */
  action?: ReactNode;
  /** The `data-test` value of the line for an empty list. `failedTest` is that for a failed read. */
  'data-test'?: string;
  failedTest?: string;
}

/**
 * The line that says that a list is being read, could not be read or is empty. Render it before the rows, because it
 * also says if they could not be read again.
 */
export function ReadLine({
  read,
  none,
  reading = '讀取中…',
  centered = false,
  action,
  size,
  className,
  'data-test': test,
  failedTest,
  ...failed
}: ReadLineProps) {
  const textClass = cn(centered && 'text-center', className);
  if (read.state === 'reading') {
    if (typeof reading !== 'string') return reading;
    return (
      <StatusText role="status" size={size} className={cn(LATE_CLASS, textClass)}>
        {reading}
      </StatusText>
    );
  }
  if (failureOfRead(read))
    return (
      <ReadFailed
        {...failed}
        data-test={failedTest}
        read={read}
        size={size}
        className={cn(centered && 'justify-center', className)}
      />
    );

  const words = none && wordsForNoRows(read, none);
  if (words === null) return null;
  if (!action)
    return (
      <StatusText data-test={test} size={size} className={textClass}>
        {words}
      </StatusText>
    );
  return (
    <div data-test={test} className={cn('flex flex-col items-center gap-3 text-center', className)}>
      <StatusText size={size}>{words}</StatusText>
      {action}
    </div>
  );
}
