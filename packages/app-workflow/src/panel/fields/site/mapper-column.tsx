/*
 * Renders one column of a mapped table, either with the table's own input or with a box for an
 * Expression. `useExpressionSwitch` decides which of the two is shown, and both write the same
 * `value` through `onChange`. Input in the table's own box passes through `hold`, which turns
 * numbers that arrive as texts back into numbers. Text that is not a valid number stays in the
 * box, sets `problem` and does not reach the value.
 */
import { FieldInput } from '@velmora/app-shared/custom-table/field-input/field-input';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { typedValue } from '@velmora/core/custom-table/field-input/typed-values';
import { LongNumber } from '@velmora/core/json/long-number';
import { newBoxName } from '@velmora/core/web/code/box-name';
import {
  mapperColumnField,
  mapperColumnSwitched,
  mapperInputKind,
} from '@velmora/core/workflow/node-form/choices/mapper-value';
import { BoxNameContext } from '@velmora/hooks/workflow/node-form/box-name-context';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { useState } from 'react';
import { FieldDropBox } from '../../field-drop-box';
import { ExpressionInput } from '../box/expression-input';
import { useReportHalfTyped } from '../box/half-typed';
import { NO_NUMBER, ProblemLine } from '../box/problem-line';
import { BracesOffer } from '../braces-offer';
import { ExpressionSwitch } from '../expression-switch';
import type { FieldProps } from '../field-props';
import { FieldShell } from '../field-shell';
import { useExpressionSwitch } from '../use-expression-switch';
import { MapperPeopleInput } from './mapper-people-input';

interface MapperColumnProps extends Pick<
  FieldProps,
  'field' | 'value' | 'onChange' | 'preview' | 'previewLoading' | 'hasInput' | 'disabled'
> {
  column: CustomTableField;
}

/** One column of a table, with the table's own input or an Expression. */
export function MapperColumn({
  field: mapper,
  column,
  value,
  onChange,
  disabled,
  ...shown
}: MapperColumnProps) {
  // `newBoxName` is passed as a function and not called here, so React uses it only for the
  // initial state and the column keeps its name in later renders.
  const [boxName] = useState(newBoxName);
  // `mapper` is the field of the whole table, while `field` describes this one column. The shell
  // and the Expression box get `field`, and the table's own input gets `column`.
  const field = mapperColumnField(mapper, column);
  const kind = mapperInputKind(column);
  // A column of people needs names for its saved ids, which `MapperPeopleInput` looks up before it
  // renders a `FieldInput` itself.
  const Input = kind === 'user' ? MapperPeopleInput : FieldInput;
  const { inExpressionMode, justSwitched, showsPair, looksLikeExpression, switchMode, attention } =
    useExpressionSwitch({
      canSwitch: field.allowsExpression,
      value,
      onChange,
      switched: mapperColumnSwitched,
    });

  const [problem, setProblem] = useState('');
  // The problem belongs to the table's own input, which is gone in Expression mode. Setting state
  // while rendering makes React render again at once, and the check for an empty text ends this
  // after one round.
  if (problem !== '' && inExpressionMode) setProblem('');
  // While a problem is shown, `value` is still the last valid input and differs from the text in
  // the box.
  useReportHalfTyped(problem === '' ? null : '');

  /** The table's own input knows no long numbers and hands them on as texts. */
  const hold = (next: unknown) =>
    onChange((column.type === 'number' && typeof next === 'string' && numberFromText(next)) || next);

  // `FieldInput` reports its text only when it loses the focus. Escape closes the node's window before that, and the
  // text would be lost.
  const typed = (box: HTMLInputElement) => {
    // A number box with the text "480e" has an empty `value`, just like an emptied box, and only
    // `badInput` tells the two apart. Without this check the saved 480 would be replaced as if the
    // box had been emptied.
    const isValue = !box.validity.badInput;
    setProblem(isValue ? '' : NO_NUMBER);
    if (isValue) hold(typedValue(column, box.value));
  };

  // Input events bubble, so the `div` around the table's own input hears each key press. It
  // listens only for the kind 'text'. For other kinds, `hold` is reached through `onChange` alone.
  return (
    <BoxNameContext value={boxName}>
      <FieldShell
        field={field}
        size="xs"
        preview={shown.preview}
        attention={attention}
        labelAside={
          showsPair && (
            <ExpressionSwitch isExpression={inExpressionMode} disabled={disabled} onChoose={switchMode} />
          )
        }
      >
        <FieldDropBox
          // Dropped data replaces a chosen value, but is inserted into a text.
          kind={kind === 'text' ? 'text' : 'select'}
          value={value}
          allowsExpression={field.allowsExpression}
          disabled={disabled}
          onChange={onChange}
        >
          {inExpressionMode ? (
            <ExpressionInput
              {...shown}
              field={field}
              value={value}
              onChange={onChange}
              disabled={disabled}
              autofocus={justSwitched}
            />
          ) : (
            <div onInput={kind === 'text' ? ({ target }) => typed(target as HTMLInputElement) : undefined}>
              <Input
                wide
                field={column}
                kind={kind}
                value={value instanceof LongNumber ? value.digits : (value ?? null)}
                readonly={disabled}
                onChange={hold}
              />
            </div>
          )}
        </FieldDropBox>
        <ProblemLine problem={problem} />
        {looksLikeExpression && <BracesOffer disabled={disabled} onSwitch={switchMode} />}
      </FieldShell>
    </BoxNameContext>
  );
}
