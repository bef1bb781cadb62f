import type { ComponentProps } from 'react';

import type { TaskTone } from '@velmora/core/ai-agent/task/task-panel-words';
import { cn } from '@velmora/core/look/cn';

const TONE_CLASS: Record<TaskTone, string> = {
  blue: 'bg-sky-100 text-sky-700 dark:bg-sky-900/70 dark:text-sky-300',
  green: 'bg-success-wash text-success-ink',
  grey: 'bg-surface-hover text-ink/80',
  amber: 'bg-warning-wash text-warning-ink',
  red: 'bg-danger-wash text-danger-ink',
};

/** A short label beside a line, for a state or a kind. Without a `tone` it has no colours of its own. */
export function TaskPill({ tone, className, ...rest }: ComponentProps<'span'> & { tone?: TaskTone }) {
  return (
    <span
      {...rest}
      className={cn(
        'shrink-0 rounded-full px-2 text-xs/5 whitespace-nowrap',
        tone && TONE_CLASS[tone],
        className,
      )}
    />
  );
}
