import type { ComponentProps } from 'react';

export function EmptyArea(props: Omit<ComponentProps<'div'>, 'className'>) {
  return (
    <div
      {...props}
      className="flex h-full flex-col items-center justify-center gap-2 p-6 text-center text-muted"
    />
  );
}
