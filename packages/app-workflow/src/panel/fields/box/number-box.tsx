import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput, type TextInputProps } from '@velmora/ui/form/text-box/text-input';
import { useRef, useState } from 'react';
import { useReportHalfTyped } from './half-typed';
import { NO_NUMBER, ProblemLine } from './problem-line';

export interface NumberBoxProps extends Omit<TextInputProps, 'type' | 'number' | 'onChange'> {
  /** Null for an emptied box. */
  onChange: (value: number | null) => void;
}

/** A box for a number. Half of one, such as "-", is no value yet: the one before it stays, and the box says so. */
export function NumberBox({ value, onChange, ...rest }: NumberBoxProps) {
  const box = useRef<HTMLInputElement>(null);
  const [isHalfTyped, setIsHalfTyped] = useState(false);
  useReportHalfTyped(isHalfTyped ? '' : null);
  return (
    <div className="flex flex-col gap-1.5">
      <TextInput
        {...rest}
        ref={box}
        type="number"
        number
        // The browser calls a box empty that shows half a number. Any other value would replace that half.
        value={isHalfTyped ? '' : value}
        onChange={(typed) => {
          const isHalf = box.current!.validity.badInput;
          setIsHalfTyped(isHalf);
          if (!isHalf) onChange(numberFromText(String(typed)));
        }}
      />
      <ProblemLine problem={isHalfTyped ? NO_NUMBER : ''} />
    </div>
  );
}
