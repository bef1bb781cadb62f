import { shownFor, typedValueOf } from '@velmora/core/workflow/node-form/expression/fixed-value';
import { StatusText } from '@velmora/ui/form/status-text';
import type { FieldProps } from '../field-props';
import { FieldBox } from './field-box';
import { useTypedText } from './use-typed-text';

const NO_NUMBER = { ok: false, problem: '請輸入數字' } as const;

/** A fixed text or number of a field that may also hold an Expression. */
export function FixedValueInput({ field, value, onChange, disabled }: FieldProps) {
  const { text, problem, type } = useTypedText({
    value,
    onChange,
    textOf: shownFor,
    read(typed) {
      const meant = typedValueOf(field.kind, typed);
      return meant === undefined ? NO_NUMBER : { ok: true, value: meant };
    },
  });
  return (
    <div className="flex flex-col gap-1.5">
      <FieldBox field={field} value={text} onChange={type} disabled={disabled} />
      {problem !== '' && (
        <StatusText tone="error" size="xs">
          {problem}
        </StatusText>
      )}
    </div>
  );
}
