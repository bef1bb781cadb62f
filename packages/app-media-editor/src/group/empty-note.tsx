import { cn } from '@velmora/core/look/cn';
import { wordsForNoRows, type NoneWords, type Read } from '@velmora/core/async/read';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import type { ReactNode } from 'react';

export interface EmptyNoteProps {
  read: Read<readonly unknown[]>;
  none: NoneWords;
  hint: string;
  /** Additional classes of the hint, for example to leave room for a button below. */
  hintClass?: string;
  children?: ReactNode;
}

/** Shown in place of a list that is empty or could not be read. */
export function EmptyNote({ read, none, hint, hintClass, children }: EmptyNoteProps) {
  if (read.state !== 'loaded') return <ReadFailed read={read} className="justify-center py-12" />;
  return (
    <div className="rounded-xl border border-dashed border-edge px-6 py-12 text-center text-muted">
      <p>{wordsForNoRows(read, none)}</p>
      <p className={cn('mt-1 text-xs', hintClass)}>{hint}</p>
      {children}
    </div>
  );
}
