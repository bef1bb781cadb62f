import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTable } from './custom-table';

/** The one order in which a table's fields are listed. */
export const inFieldOrder = <Field extends Pick<CustomTableField, 'id' | 'sort_order'>>(
  fields: readonly Field[],
): Field[] => fields.toSorted((one, other) => one.sort_order - other.sort_order || one.id - other.id);

/** The fields that a reader may see, in their order. A view's layout says which of them a box draws. */
export const enabledFields = ({ fields }: Pick<CustomTable, 'fields'>): CustomTableField[] =>
  inFieldOrder(fields.filter((field) => !field.is_hidden));
