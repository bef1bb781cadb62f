/*
 * Looks up the traits of the field's type, which pick the input for this field.
 */
import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeTraits, type FieldInputKind } from '../field/field-type-traits';

export const fieldInputKind = (field: Pick<CustomTableField, 'type' | 'is_multiple'>): FieldInputKind =>
  fieldTypeTraits(field.type).inputKind(field);
