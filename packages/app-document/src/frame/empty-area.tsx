import type { ComponentProps } from 'react';

/** The main area without a page. An open page has a main heading of its own. */
export function EmptyArea({ children, ...props }: Omit<ComponentProps<'div'>, 'className'>) {
  return (
    <div
      {...props}
      className="flex h-full flex-col items-center justify-center gap-2 p-6 text-center text-muted"
    >
      <h1 className="sr-only">文檔</h1>
      {children}
    </div>
  );
}
