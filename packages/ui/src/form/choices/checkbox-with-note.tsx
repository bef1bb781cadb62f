import type { ReactNode } from 'react';
import { Checkbox, type CheckboxProps } from './checkbox';
import { NoteRow } from './note-row';

export interface CheckboxWithNoteProps extends Omit<CheckboxProps, 'title' | 'className'> {
  title: ReactNode;
  note: ReactNode;
}

/** One yes-or-no question with an explaining line. Its own words name it, so no `Label` goes around it. */
export function CheckboxWithNote({ title, note, disabled = false, ...rest }: CheckboxWithNoteProps) {
  const box = <Checkbox {...rest} disabled={disabled} className="mt-0.5" />;
  return <NoteRow control={box} title={title} note={note} disabled={disabled} />;
}
