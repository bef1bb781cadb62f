import type { ReactNode } from 'react';
import { NoteRow } from './note-row';
import { Toggle, type ToggleProps } from './toggle';

export interface ToggleWithNoteProps extends Omit<ToggleProps, 'title' | 'className'> {
  title: string;
  note: ReactNode;
}

/** A switch with a title and an explanation. Only the title is its name for screen readers. */
export function ToggleWithNote({ title, note, disabled = false, ...rest }: ToggleWithNoteProps) {
  const control = <Toggle aria-label={title} {...rest} disabled={disabled} className="mt-0.5" />;
  return <NoteRow control={control} title={title} note={note} disabled={disabled} />;
}
