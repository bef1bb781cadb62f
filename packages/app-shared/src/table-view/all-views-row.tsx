import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';

interface AllViewsRowProps extends ComponentProps<'button'> {
  /** Whether all views are shown. */
  active: boolean;
}

/** The first row of a sidebar, which shows all views. */
export const AllViewsRow = ({ active, ...button }: AllViewsRowProps) => (
  <button
    {...button}
    type="button"
    aria-current={active || undefined}
    className={cn(
      'flex h-8 w-full cursor-pointer items-center rounded-md px-2 text-left text-sm transition-colors',
      active ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
    )}
  />
);
