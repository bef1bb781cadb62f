import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { useFocusWhileOff } from './use-focus-while-off';

const BASE_CLASS =
  'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors aria-pressed:bg-primary-wash aria-pressed:text-primary-ink disabled:cursor-not-allowed disabled:opacity-50 aria-disabled:cursor-not-allowed aria-disabled:opacity-50';

const TONE_CLASS = {
  plain:
    'not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink not-disabled:active:bg-surface-press',
  danger: 'not-disabled:hover:bg-danger-wash not-disabled:hover:text-danger-ink',
  warning: 'not-disabled:hover:bg-warning-wash not-disabled:hover:text-warning-ink',
};

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'aria-label'> {
  /** The name for screen readers. The visible text is the `data-tip` for a `TooltipBox`. */
  label?: string;
  tone?: keyof typeof TONE_CLASS;
}

/** A button with only an icon, such as those at the end of a row. */
export function IconButton({ label, tone = 'plain', type = 'button', className, ...rest }: IconButtonProps) {
  return (
    <button
      {...rest}
      {...useFocusWhileOff(rest)}
      type={type}
      aria-label={label}
      className={cn(BASE_CLASS, TONE_CLASS[tone], className)}
    />
  );
}
