import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput } from '@velmora/ui/form/text-input';
import { useRef, useState } from 'react';
import { useReportHalfTyped } from './box/half-typed';
import { NO_NUMBER, ProblemLine } from './box/problem-line';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export function NumberField({ field, value, onChange, disabled }: FieldProps) {
  const box = useRef<HTMLInputElement>(null);
  const [isHalfTyped, setIsHalfTyped] = useState(false);
  useReportHalfTyped(isHalfTyped ? '' : null);
  return (
    <div className="flex flex-col gap-1.5">
      <TextInput
        ref={box}
        id={useFieldId(field)}
        type="number"
        number
        min={field.min}
        max={field.max}
        step={field.step}
        // The browser calls a box empty that shows half a number. Any other value would replace that half.
        value={isHalfTyped ? '' : typeof value === 'number' ? value : cellText(value)}
        disabled={disabled}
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
