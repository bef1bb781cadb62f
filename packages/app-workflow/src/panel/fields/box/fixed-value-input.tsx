/*
 * Connects a text box to a typed value: one function turns the value into text, another reads the
 * typed text back according to the field's kind, and a problem line appears below.
 */
import { shownFor, typedValueOf } from '@velmora/core/workflow/node-form/expression/fixed-value';
import type { FieldProps } from '../field-props';
import { FieldBox } from './field-box';
import { NO_NUMBER, ProblemLine } from './problem-line';
import { useTypedText } from './use-typed-text';

/** A fixed text or number in a field that can also contain an Expression. */
export function FixedValueInput({ field, value, onChange, disabled }: FieldProps) {
  const { text, problem, type } = useTypedText({
    value,
    onChange,
    textOf: shownFor,
    read(typed) {
      // Only undefined is a problem, so results such as 0 or an empty text still count as values.
      const meant = typedValueOf(field.kind, typed);
      return meant === undefined ? { ok: false, problem: NO_NUMBER } : { ok: true, value: meant };
    },
  });
  return (
    <div className="flex flex-col gap-1.5">
      <FieldBox field={field} value={text} onChange={type} disabled={disabled} />
      <ProblemLine problem={problem} />
    </div>
  );
}
