import { cn } from '@velmora/core/look/cn';
import { icons } from '@velmora/core/look/icons';
import type { ComponentProps } from 'react';

export interface IconProps extends ComponentProps<'span'> {
  /** An unknown name is shown as an empty box. */
  name: string;
}

/** An icon from the program's own set, in the size and colour of the text. */
export function Icon({ name, className, ...rest }: IconProps) {
  return (
    <span
      {...rest}
      className={cn('inline-flex items-center justify-center align-middle leading-none', className)}
      // These are the program's own drawings, never text from people.
      dangerouslySetInnerHTML={{ __html: icons[name] ?? '' }}
    />
  );
}
