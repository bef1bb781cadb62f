import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldInputKind } from '@velmora/core/custom-table/field/field-type-traits';
import type { FieldAffix } from '@velmora/core/custom-table/field-layout/field-affix';

export interface FieldInputProps {
  field: CustomTableField;
  /** As the row holds it. Null for none. */
  value: unknown;
  readonly?: boolean;
  /** It stands in a card that is at least half as wide as the box. */
  wide?: boolean;
  inGrid?: boolean;
  /** It stands in a grid cell that shows one line until it has the focus. */
  cut?: boolean;
  /** The words that the view draws around the value. */
  affix?: FieldAffix | null;
  /** The choices that the reader may put on or take off. None for all of them. */
  editableOptions?: readonly string[] | null;
  /** In place of the field's own. */
  kind?: FieldInputKind;
  /** Hears a new value in the form in which the field's type stores it. */
  onChange: (value: unknown) => void;
}

/** What the input of each kind is handed. */
export type FieldKindProps = Required<Omit<FieldInputProps, 'kind'>>;
