import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

/** Shown in a header beside 儲存 while the form has unsaved changes. */
export function UnsavedMark({ className, ...rest }: Omit<ComponentProps<'span'>, 'children'>) {
  return (
    <span
      {...rest}
      className={cn('inline-flex shrink-0 items-center gap-1.5 text-xs text-warning-ink', className)}
    >
      <span aria-hidden className="size-1.5 rounded-full bg-warning" />
      尚未儲存
    </span>
  );
}
