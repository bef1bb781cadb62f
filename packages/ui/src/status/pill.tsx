import { READONLY_LABEL } from '@velmora/core/ai-agent/settings-words';
import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

const TONE_CLASS = {
  gray: 'bg-surface-press text-ink/80',
  amber: 'bg-warning-wash text-warning-ink',
};

export interface PillProps extends ComponentProps<'span'> {
  tone?: keyof typeof TONE_CLASS;
}

/** A small rounded label beside the name of a row. */
export function Pill({ tone = 'gray', className, ...rest }: PillProps) {
  return (
    <span
      {...rest}
      className={cn(
        'inline-block shrink-0 rounded-full px-2 text-xs/5 font-medium',
        TONE_CLASS[tone],
        className,
      )}
    />
  );
}

/** The label of a row that the person may not change. */
export function ReadonlyBadge(props: Omit<ComponentProps<'span'>, 'children' | 'className'>) {
  return (
    <Pill {...props} tone="gray">
      {READONLY_LABEL}
    </Pill>
  );
}
