/*
 * Edits a JSON value as text. `useTypedText` holds the text, saves the parsed value whenever the
 * text is valid, and otherwise returns a problem, which turns the border red and is shown below
 * the editor.
 */
import { CodeBox } from '@velmora/app-shared/code/code-box';
import { jsonFieldText, jsonFieldValue } from '@velmora/core/workflow/node-form/field-values';
import { ProblemLine } from './box/problem-line';
import { useTypedText } from './box/use-typed-text';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/** Keeps JSON text as it was typed, and reports it when it is valid. */
export function JsonField({ field, value, onChange, disabled }: FieldProps) {
  // With `{"a": 1}` saved, deleting the last brace leaves the saved object as it is and only sets
  // `problem`.
  const { text, problem, type } = useTypedText({
    value,
    onChange,
    textOf: jsonFieldText,
    read: jsonFieldValue,
  });
  return (
    <div className="flex flex-col gap-1.5">
      <CodeBox
        id={useFieldId(field)}
        ariaLabel={field.label}
        language="json"
        size="xs"
        rows={6}
        value={text}
        onChange={type}
        disabled={disabled}
        className={problem === '' ? undefined : 'border-danger'}
      />
      <ProblemLine problem={problem} />
    </div>
  );
}
