import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

export const REQUIRED_MARK_LABEL = '必填';

/** The red star of a required field. Its size depends on the surrounding text. */
export function RequiredMark({ className, ...rest }: ComponentProps<'span'>) {
  return (
    <span
      role="img"
      {...rest}
      aria-label={REQUIRED_MARK_LABEL}
      className={cn('shrink-0 text-danger-ink', className)}
    >
      *
    </span>
  );
}
