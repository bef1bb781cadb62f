import { isLongNumber } from '@velmora/core/form/exact-number';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput, type TextInputProps } from '@velmora/ui/form/text-box/text-input';
import { useRef, useState } from 'react';
import { useReportHalfTyped } from './half-typed';
import { numberProblem, ProblemLine } from './problem-line';

export interface NumberBoxProps extends Omit<TextInputProps, 'type' | 'number' | 'onChange'> {
  /** Null for an emptied box. */
  onChange: (value: number | null) => void;
}

/**
 * A box for a number. Half of one, such as "-", or one that is too long is no value: the one before it stays, and the box
 * says so.
 */
export function NumberBox({ value, onChange, ...rest }: NumberBoxProps) {
  const box = useRef<HTMLInputElement>(null);
  // The browser calls a box empty that shows half a number. Any other value would replace that half.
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
          const isValue = !box.current!.validity.badInput && !isLongNumber(text);
          setUnsaved(isValue ? null : text);
          if (isValue) onChange(numberFromText(text));
        }}
      />
      <ProblemLine problem={unsaved === null ? '' : numberProblem(unsaved)} />
    </div>
  );
}
