import { useState } from 'react';
import { useReportHalfTyped } from './half-typed';

export interface TypedTextOptions {
  value: unknown;
  onChange: (value: unknown) => void;
  /** Returns the text for a saved value. */
  textOf: (value: unknown) => string;
  read: (text: string) => { ok: true; value: unknown } | { ok: false; problem: string };
}

/**
 * The text of an input whose value is not a text. It stays as it was typed: "5.50" is saved as 5.5, and invalid text is
 * not saved at all. Only a new value from elsewhere replaces it, and not while the text is invalid.
 */
export function useTypedText({ value, onChange, textOf, read }: TypedTextOptions) {
  const [text, setText] = useState(() => textOf(value));
  const [problem, setProblem] = useState('');
  const [seen, setSeen] = useState(value);
  useReportHalfTyped(problem === '' ? null : text);

  if (!Object.is(value, seen)) {
    setSeen(value);
    const typed = read(text);
    const isEcho = typed.ok && textOf(typed.value) === textOf(value);
    if (problem === '' && !isEcho) setText(textOf(value));
  }

  return {
    text,
    problem,
    type(typed: string) {
      const result = read(typed);
      setText(typed);
      setProblem(result.ok ? '' : result.problem);
      if (result.ok) onChange(result.value);
    },
  };
}
