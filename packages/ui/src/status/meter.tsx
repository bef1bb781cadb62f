import { cn } from '@velmora/core/look/cn';
import { StatusText } from '../form/status-text';

export interface MeterBarProps {
  /** From 0 to 100. */
  percent: number;
  /** Whether the limit is reached. The caller decides that. */
  full: boolean;
  className?: string;
  'data-test'?: string;
}

/** A bar that shows how much of a limit is used. */
export function MeterBar({ percent, full, className, 'data-test': testId }: MeterBarProps) {
  return (
    <div className={cn('h-2 overflow-hidden rounded-full bg-surface-press', className)}>
      <div
        data-test={testId}
        style={{ width: `${percent}%` }}
        className={cn('h-full rounded-full', full ? 'bg-danger' : 'bg-primary')}
      />
    </div>
  );
}

export interface UsageMeterProps {
  percent: number;
  full: boolean;
  words: string;
  /** The `data-test` value. The text and the bar have the suffixes "-words" and "-fill". */
  'data-test': string;
}

/** A bar for a limit, below the text that says how much is used. */
export function UsageMeter({ percent, full, words, 'data-test': testId }: UsageMeterProps) {
  return (
    <div data-test={testId} className="space-y-1.5">
      <StatusText data-test={`${testId}-words`}>{words}</StatusText>
      <MeterBar percent={percent} full={full} data-test={`${testId}-fill`} />
    </div>
  );
}
