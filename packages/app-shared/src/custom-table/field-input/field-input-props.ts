import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldInputKind } from '@velmora/core/custom-table/field/field-type-traits';
import type { FieldAffix } from '@velmora/core/custom-table/field-layout/field-affix';

export interface FieldInputProps {
  field: CustomTableField;
  /** The value as it is stored in the row. Null if it is empty. */
  value: unknown;
  readonly?: boolean;
  /** Whether its card is at least half as wide as the dialog. */
  wide?: boolean;
  inGrid?: boolean;
  /** Whether it is in a grid cell that shows only one line until it has the focus. */
  cut?: boolean;
  /** The text that the view shows before and after the value. */
  affix?: FieldAffix | null;
  /** The choices that the person may add or remove. Null for all of them. */
  editableOptions?: readonly string[] | null;
  /** Replaces the input kind of the field's type. */
  kind?: FieldInputKind;
  /** Called with the new value, as it is stored for the field's type. */
  onChange: (value: unknown) => void;
}

/** The props for the input of each kind. */
export type FieldKindProps = Required<Omit<FieldInputProps, 'kind'>>;
