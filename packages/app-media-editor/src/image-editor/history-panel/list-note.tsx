import type { ReactNode } from 'react';

export const NO_DESIGNS = '尚無設計';

/** In the middle of the place of a list that is empty, or still being read. */
export function ListNote({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="flex h-full min-h-20 items-center justify-center text-muted">
      {children}
    </p>
  );
}
