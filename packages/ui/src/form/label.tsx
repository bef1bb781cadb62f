import { cn } from '@velmora/core/look/cn';
import { Label as KitLabel } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { RequiredMark } from './required-mark';

const TEXT_CLASS = { xs: 'text-xs', sm: 'text-sm', base: 'text-base' };

export interface LabelProps extends Omit<ComponentProps<'div'>, 'children'> {
  label: ReactNode;
  /** The id of the control, so that a press on the label focuses it. */
  htmlFor?: string;
  required?: boolean;
  size?: keyof typeof TEXT_CLASS;
  /** Shown after the title on the same line. */
  aside?: ReactNode;
  children?: ReactNode;
}

/** The title of a field, above its control. */
export function Label({
  label,
  htmlFor,
  required = false,
  size = 'sm',
  aside,
  className,
  children,
  ...rest
}: LabelProps) {
  // A person may have given the field a very long name without spaces. It must wrap and not make the form wider.
  const titleClass = cn('min-w-0', TEXT_CLASS[size]);
  return (
    <div {...rest} className={cn('flex flex-col gap-1.5', className)}>
      <div className="flex items-center gap-1">
        {htmlFor ? (
          <KitLabel.Root htmlFor={htmlFor} className={titleClass}>
            {label}
          </KitLabel.Root>
        ) : (
          // Without a control, the title is plain text.
          <KitLabel.Root asChild className={titleClass}>
            <span>{label}</span>
          </KitLabel.Root>
        )}
        {required && <RequiredMark />}
        {aside}
      </div>
      {children}
    </div>
  );
}
