import { cn } from '@velmora/core/cn';
import type { ReactNode } from 'react';

export interface EmptyNoteProps {
  title: string;
  hint: string;
  /** Such as room for a button under the hint. */
  hintClass?: string;
  children?: ReactNode;
}

/** The note in place of an empty list. */
export function EmptyNote({ title, hint, hintClass, children }: EmptyNoteProps) {
  return (
    <div className="rounded-xl border border-dashed border-edge px-6 py-12 text-center text-muted">
      <p>{title}</p>
      <p className={cn('mt-1 text-xs', hintClass)}>{hint}</p>
      {children}
    </div>
  );
}
