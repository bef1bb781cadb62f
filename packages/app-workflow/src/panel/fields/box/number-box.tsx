import type { LongNumber } from '@velmora/core/json/long-number';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput, type TextInputProps } from '@velmora/ui/form/text-box/text-input';
import { useRef, useState } from 'react';
import { useReportHalfTyped } from './half-typed';
import { NO_NUMBER, ProblemLine } from './problem-line';

export interface NumberBoxProps extends Omit<TextInputProps, 'type' | 'number' | 'onChange'> {
  /** Called with null for an empty input. */
  onChange: (value: number | LongNumber | null) => void;
  /** The message for a number outside of `min` and `max`. Without it, such a number is left for the site to refuse. */
  rangeProblem?: string;
}

/**
 * An input for a number. While its text cannot be saved, such as "-", the previous value is kept and a message is
 * shown.
 */
export function NumberBox({ value, onChange, rangeProblem = '', ...rest }: NumberBoxProps) {
  const box = useRef<HTMLInputElement>(null);
  // The browser returns an empty value for an incomplete number. Setting another value would delete the typed text.
  const [unsaved, setUnsaved] = useState<{ text: string; problem: string } | null>(null);
  useReportHalfTyped(unsaved?.text ?? null);
  return (
    <div className="flex flex-col gap-1.5">
      <TextInput
        {...rest}
        ref={box}
        type="number"
        number
        value={unsaved?.text ?? value}
        onChange={(typed) => {
          const text = String(typed);
          const { badInput, rangeUnderflow, rangeOverflow } = box.current!.validity;
          const problem = badInput ? NO_NUMBER : rangeUnderflow || rangeOverflow ? rangeProblem : '';
          setUnsaved(problem === '' ? null : { text, problem });
          if (problem === '') onChange(numberFromText(text));
        }}
      />
      <ProblemLine problem={unsaved?.problem ?? ''} />
    </div>
  );
}
