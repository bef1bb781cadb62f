import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { Icon } from '../button/icon';

const TONE_CLASS = { muted: 'text-muted', error: 'text-danger-ink', warning: 'text-warning-ink' };

/** Never by colour alone. */
const ICON = { muted: null, error: 'error', warning: 'alert' };

const SIZE_CLASS = { sm: 'text-sm', xs: 'text-xs' };

export interface StatusTextProps extends ComponentProps<'p'> {
  tone?: keyof typeof TONE_CLASS;
  size?: keyof typeof SIZE_CLASS;
}

/** One line on how a screen or a field stands, in the words of that screen. */
export function StatusText({ tone = 'muted', size = 'sm', className, children, ...rest }: StatusTextProps) {
  return (
    // The site's words may hold a long address or name. Beside a button it breaks, where it would run out of the screen.
    <p {...rest} className={cn('min-w-0', SIZE_CLASS[size], TONE_CLASS[tone], className)}>
      {ICON[tone] && <Icon name={ICON[tone]} className="-mt-0.5 mr-1.5" />}
      {children}
    </p>
  );
}
