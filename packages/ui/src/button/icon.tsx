import { cn } from '@velmora/core/look/cn';
import { icons } from '@velmora/core/look/icons';
import type { ComponentProps } from 'react';

export interface IconProps extends ComponentProps<'span'> {
  /** A name that the icon set lacks draws an empty box. */
  name: string;
}

/** A picture of the program's own set, in the size and colour of the words around it. */
export function Icon({ name, className, ...rest }: IconProps) {
  return (
    <span
      {...rest}
      className={cn('inline-flex items-center justify-center align-middle leading-none', className)}
      // Fixed drawings of our own, never words from people.
      dangerouslySetInnerHTML={{ __html: icons[name] ?? '' }}
    />
  );
}
