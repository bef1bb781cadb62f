import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTable } from './custom-table';

/** Sorts fields in the order in which they are listed everywhere. */
export const inFieldOrder = <Field extends Pick<CustomTableField, 'id' | 'sort_order'>>(
  fields: readonly Field[],
): Field[] => fields.toSorted((one, other) => one.sort_order - other.sort_order || one.id - other.id);

/** The fields that are not disabled, in their order. The layout of a view decides which of them it shows. */
export const enabledFields = ({ fields }: Pick<CustomTable, 'fields'>): CustomTableField[] =>
  inFieldOrder(fields.filter((field) => !field.is_hidden));
