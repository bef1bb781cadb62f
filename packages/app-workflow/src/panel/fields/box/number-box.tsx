import type { LongNumber } from '@velmora/core/json/long-number';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput, type TextInputProps } from '@velmora/ui/form/text-box/text-input';
import { useRef, useState } from 'react';
import { useReportHalfTyped } from './half-typed';
import { NO_NUMBER, ProblemLine } from './problem-line';

export interface NumberBoxProps extends Omit<TextInputProps, 'type' | 'number' | 'onChange'> {
  /** Called with null for an empty input. */
  onChange: (value: number | LongNumber | null) => void;
}

/**
 * An input for a number. Incomplete text, such as "-", is not saved: the previous value is kept, and a message is
 * shown.
 */
export function NumberBox({ value, onChange, ...rest }: NumberBoxProps) {
  const box = useRef<HTMLInputElement>(null);
  // The browser returns an empty value for an incomplete number. Setting another value would delete the typed text.
  const [unsaved, setUnsaved] = useState<string | null>(null);
  useReportHalfTyped(unsaved);
  return (
    <div className="flex flex-col gap-1.5">
      <TextInput
        {...rest}
        ref={box}
        type="number"
        number
        value={unsaved ?? value}
        onChange={(typed) => {
          const text = String(typed);
          const isValue = !box.current!.validity.badInput;
          setUnsaved(isValue ? null : text);
          if (isValue) onChange(numberFromText(text));
        }}
      />
      <ProblemLine problem={unsaved === null ? '' : NO_NUMBER} />
    </div>
  );
}
