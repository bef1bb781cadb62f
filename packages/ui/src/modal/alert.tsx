import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { ComponentProps } from 'react';

const TONE_CLASS = {
  info: 'border-primary-200 bg-primary-wash dark:border-primary-800',
  warn: 'border-amber-300 bg-warning-wash dark:border-amber-700',
  error: 'border-red-300 bg-danger-wash dark:border-red-700',
};

export interface AlertProps extends ComponentProps<'div'> {
  tone?: keyof typeof TONE_CLASS;
  title?: string;
  'data-test'?: string;
}

/**
 * A tinted box with important information. For an error that screen readers must read at once, set the role "alert".
 */
export function Alert({ tone = 'info', title = '', className, children, ...rest }: AlertProps) {
  return (
    <div
      role="note"
      data-test="alert"
      {...rest}
      className={cn('rounded-md border px-3 py-2 text-sm', TONE_CLASS[tone], className)}
    >
      {title && (
        <p data-test="alert-title" className="font-semibold">
          {toVisibleText(title)}
        </p>
      )}
      {children}
    </div>
  );
}
