import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { Icon } from '../button/icon';

const TONE_CLASS = { muted: 'text-muted', error: 'text-danger-ink', warning: 'text-warning-ink' };

/** An icon is added, because colour alone must not carry the meaning. */
const ICON = { muted: null, error: 'error', warning: 'alert' };

const SIZE_CLASS = { sm: 'text-sm', xs: 'text-xs' };

export interface StatusTextProps extends ComponentProps<'p'> {
  tone?: keyof typeof TONE_CLASS;
  size?: keyof typeof SIZE_CLASS;
}

/** One line about the state of a screen or field. */
export function StatusText({ tone = 'muted', size = 'sm', className, children, ...rest }: StatusTextProps) {
  return (
    // Text from the site may contain a long address or name. It must wrap, because it would otherwise be wider than the
    // screen.
    <p {...rest} className={cn('min-w-0', SIZE_CLASS[size], TONE_CLASS[tone], className)}>
      {ICON[tone] && <Icon name={ICON[tone]} className="-mt-0.5 mr-1.5" />}
      {children}
    </p>
  );
}
