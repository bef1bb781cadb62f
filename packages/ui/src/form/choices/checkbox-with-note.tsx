import type { ReactNode } from 'react';
import { Checkbox, type CheckboxProps } from './checkbox';
import { NoteRow } from './note-row';

export interface CheckboxWithNoteProps extends Omit<CheckboxProps, 'title' | 'className'> {
  title: ReactNode;
  note: ReactNode;
}

/** A checkbox with a title and an explanation. The title is its label, so it needs no `Label`. */
export function CheckboxWithNote({ title, note, disabled = false, ...rest }: CheckboxWithNoteProps) {
  const box = <Checkbox {...rest} disabled={disabled} className="mt-0.5" />;
  return <NoteRow control={box} title={title} note={note} disabled={disabled} />;
}
