import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

export interface MediaGroupHeadingProps extends Omit<ComponentProps<'h3'>, 'children'> {
  title: string;
  'data-test'?: string;
}

/** The heading of one group of a list: 私人, 分享 or a project. */
export function MediaGroupHeading({ title, className, ...rest }: MediaGroupHeadingProps) {
  return (
    <h3
      data-test="media-group-title"
      {...rest}
      className={cn('mb-1 text-sm font-medium text-muted', className)}
    >
      {title}
    </h3>
  );
}
