import { cn } from '@velmora/core/look/cn';
import { failureOfRead, wordsForNoRows, type NoneWords, type Read } from '@velmora/core/async/read';
import type { ReactNode } from 'react';
import { StatusText } from '../form/status-text';
import { ReadFailed, type ReadFailedProps } from './read-failed';

/** Most lists are read within a blink: the words would only flash. */
const LATE_CLASS = 'transition-opacity delay-150 duration-300 starting:opacity-0';

export interface ReadLineProps extends Omit<ReadFailedProps, 'read'> {
  read: Read<readonly unknown[]>;
  /** Said of a list that was read and holds nothing. Null where that needs no words. */
  none: NoneWords | null;
  /** Stands there during the first read: words, or a drawing of the rows to come. */
  reading?: ReactNode;
  /** In the middle of a place that holds nothing else. */
  centered?: boolean;
  /** What to do about an empty list: one outline button. */
  action?: ReactNode;
  /** Names the line of an empty list for tests, and `failedTest` that of a failed read. */
  'data-test'?: string;
  failedTest?: string;
}

/**
 * The one line in place of a list's rows: that they are being read, could not be read, or that there are none. Put it
 * before the rows, since it also tells when they could not be read again.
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
