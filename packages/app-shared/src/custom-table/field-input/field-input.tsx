/*
 * Picks the input for a field's kind and gives it a full set of props, so that the inputs need no
 * defaults of their own. The kind comes from the caller or else from the field, and is looked up
 * in one table. A rollup leads back here, as its input draws each collected item with `FieldInput`
 * again.
 */
import type { FieldInputKind } from '@velmora/core/custom-table/field/field-type-traits';
import { unknownValueText } from '@velmora/core/custom-table/field/unknown-value-text';
import { fieldInputKind } from '@velmora/core/custom-table/field-input/field-input-kind';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { systemFieldText } from '@velmora/core/custom-table/field-input/system-field-text';
import { memo, useContext, type ReactNode } from 'react';
import { FieldCheckboxInput } from './choice/field-checkbox-input';
import { FieldMultiSelectInput } from './choice/field-multi-select-input';
import { FieldSelectInput } from './choice/field-select-input';
import { FieldDatetimeInput } from './field-datetime-input';
import type { FieldInputProps, FieldKindProps } from './field-input-props';
import { FieldRollupInput } from './field-rollup-input';
import { FieldRowIdInput } from './field-row-id-input';
import { FieldFormulaInput } from './formula/field-formula-input';
import { FieldUserInput } from './people/field-user-input';
import { FieldPictureInput } from './picture/field-picture-input';
import { FieldRelationInput } from './relation/field-relation-input';
import { FieldZoneContext } from './row-contexts';
import { ShownValue } from './shown-value';
import { FieldChipsInput } from './text/field-chips-input';
import { FieldTextInput } from './text/field-text-input';
import { useFieldInUse } from './use-field-in-use';

/**
 * `FieldRollupInput` imports this module back, and `FieldSystemInput` stands further down. Both
 * can be named here because function declarations exist before their module runs. As a `const`,
 * either could be read too early and throw.
 */
const INPUTS: Record<FieldInputKind, (props: FieldKindProps) => ReactNode> = {
  system: FieldSystemInput,
  user: FieldUserInput,
  'multi-select': FieldMultiSelectInput,
  select: FieldSelectInput,
  checkbox: FieldCheckboxInput,
  datetime: FieldDatetimeInput,
  chips: FieldChipsInput,
  text: FieldTextInput,
  picture: FieldPictureInput,
  'row-id': FieldRowIdInput,
  relation: FieldRelationInput,
  rollup: FieldRollupInput,
  formula: FieldFormulaInput,
  // Shows the value as text and ignores `onChange`, so a value that no input understands is never
  // overwritten.
  unknown: ({ value, inGrid, cut }) => (
    <ShownValue inGrid={inGrid} cut={cut}>
      {drawnText(unknownValueText(value))}
    </ShownValue>
  ),
};

/**
 * Shows the value of one field, and lets the person change it. It must render the input of the kind as the only child
 * of its element, because a grid styles its cells by that.
 */
export const FieldInput = memo(function FieldInput({
  kind,
  readonly = false,
  wide = false,
  inGrid = false,
  cut = false,
  affix = null,
  editableOptions = null,
  ...props
}: FieldInputProps) {
  // The field from the hook is the one drawn. It is passed after `props` below, so it replaces
  // `props.field`.
  const { field, props: focus } = useFieldInUse(props.field);
  const drawnKind = kind ?? fieldInputKind(field);
  const Input = INPUTS[drawnKind];
  // The key is the field's type, since several types may share one input. A changed type then
  // mounts a new input, and no state of the old type is kept.
  return (
    <div data-kind={drawnKind} className="min-w-0" {...focus}>
      <Input
        key={field.type}
        {...props}
        {...{ field, readonly, wide, inGrid, cut, affix, editableOptions }}
      />
    </div>
  );
});

/**
 * Takes no `onChange`, so a system field is read-only whatever `readonly` says.
 */
function FieldSystemInput({ field, value, inGrid, cut }: FieldKindProps) {
  const zone = useContext(FieldZoneContext);
  return (
    <ShownValue inGrid={inGrid} cut={cut}>
      {systemFieldText(field, value, zone)}
    </ShownValue>
  );
}
