import { cn } from '@velmora/core/look/cn';
import type { IconName } from '@velmora/core/look/icons';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import type { ComponentProps, ReactNode } from 'react';

const TONE_CLASS = { error: 'bg-danger-wash text-danger-ink', warning: 'bg-warning-wash text-warning-ink' };

export interface NoticeStripProps extends Omit<ComponentProps<'div'>, 'className'> {
  tone: keyof typeof TONE_CLASS;
  icon?: IconName;
  /** A button that helps with the problem, at the end of the line. */
  action?: ReactNode;
}

/** A message above the content of an app, across the whole main area. */
export const NoticeStrip = ({ tone, icon = 'alert', action, children, ...rest }: NoticeStripProps) => (
  <div
    {...rest}
    className={cn(
      'flex shrink-0 items-center gap-2 border-b border-line py-1 pr-2 pl-4 text-sm',
      TONE_CLASS[tone],
    )}
  >
    <Icon name={icon} />
    <p className="min-w-0 flex-1 wrap-anywhere">{children}</p>
    {action}
  </div>
);

/** The last error. It stays until it is closed. For an empty text, nothing is shown. */
export function ErrorStrip({
  text,
  onClose,
  ...rest
}: { text: string; onClose: () => void } & Omit<NoticeStripProps, 'tone' | 'children'>) {
  if (text === '') return null;
  return (
    <NoticeStrip
      {...rest}
      tone="error"
      role="alert"
      action={
        <IconButton label="關閉提示" onClick={onClose}>
          <Icon name="x" />
        </IconButton>
      }
    >
      {text}
    </NoticeStrip>
  );
}
