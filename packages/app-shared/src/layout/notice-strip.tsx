import { cn } from '@velmora/core/look/cn';
import type { IconName } from '@velmora/core/look/icons';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import type { ComponentProps, ReactNode } from 'react';

const TONE_CLASS = { error: 'bg-danger-wash text-danger-ink', warning: 'bg-warning-wash text-warning-ink' };

export interface NoticeStripProps extends Omit<ComponentProps<'div'>, 'className'> {
  tone: keyof typeof TONE_CLASS;
  icon?: IconName;
  /** What can be done about it, at the end of the line. */
  action?: ReactNode;
}

/** A line over the content of an app, from one side of the main area to the other. */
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

/** What went wrong last. It stays until it is closed. Nothing is drawn for an empty text. */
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
