import { isComposingChange } from '@velmora/core/web/keyboard/is-composing-change';
import { type ChangeEvent, useState } from 'react';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';

export interface NumberFieldProps {
  label: string;
  value: number;
  min: number;
  max: number;
  onValue(value: number): void;
}

/** Hands on every number that is typed, also one beyond the range. An empty box counts as 0. */
export function NumberField({ label, value, min, max, onValue }: NumberFieldProps) {
  const [words, setWords] = useState(String(value));
  const [seen, setSeen] = useState(value);
  if (value !== seen) {
    setSeen(value);
    setWords(String(value));
  }

  const type = (event: ChangeEvent<HTMLInputElement>) => {
    const typed = event.target.value;
    setWords(typed);
    // While an input method composes a number, the browser reads the box as empty.
    if (typed === '' && isComposingChange(event)) return;
    const number = Math.max(0, Number(typed));
    setSeen(number);
    onValue(number);
  };

  return (
    <span className="flex shrink-0 items-center gap-1 text-xs text-muted">
      <ToolbarNumberInput
        aria-label={label}
        min={min}
        max={max}
        value={words}
        onChange={type}
        onBlur={() => setWords(String(value))}
        className="w-10"
      />
      px
    </span>
  );
}
