import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';

export interface NoteRowProps {
  control: ReactNode;
  title: ReactNode;
  note: ReactNode;
  disabled: boolean;
}

/** A checkbox or switch beside its title and an explanation. A press on the text changes the control. */
export function NoteRow({ control, title, note, disabled }: NoteRowProps) {
  return (
    <label className={cn('flex items-start gap-2.5', disabled ? 'cursor-default' : 'cursor-pointer')}>
      {control}
      <span className="min-w-0">
        <span className="block text-sm font-medium">{title}</span>
        <span className="block text-xs text-muted">{note}</span>
      </span>
    </label>
  );
}
